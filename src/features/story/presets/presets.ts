import { stampPanelDslVersion, type PanelDsl, type PanelWord } from '../panel/dsl'
import { localizeCardLabels } from './labels'

export interface PanelPreset {
  id: string
  name: string
  description: string
  /** Fixed labels are the simplified Chinese words of `cardLabelTranslations`. */
  dsl: PanelDsl
}

type Tone = PanelWord<'tone'>
type Size = PanelWord<'size'>

const card = (...children: PanelDsl[]): PanelDsl => ({ type: 'card', pad: 'md', gap: 'sm', children })
const row = (layout: Partial<PanelDsl>, ...children: PanelDsl[]): PanelDsl => ({
  type: 'row',
  ...layout,
  children,
})
const spread = (...children: PanelDsl[]) => row({ gap: 'sm', align: 'between' }, ...children)
const col = (...children: PanelDsl[]): PanelDsl => ({ type: 'col', gap: 'xs', children })
const grid = (...children: PanelDsl[]): PanelDsl => ({ type: 'grid', cols: 2, gap: 'sm', children })
const label = (text: string, tone: Tone, size: Size): PanelDsl => ({ type: 'label', text, tone, size })
const value = (value: string, tone: Tone, size: Size): PanelDsl => ({ type: 'value', value, tone, size })
const chip = (text: string, tone: Tone): PanelDsl => ({ type: 'chip', text, tone })
const kv = (label: string, value: string, tone: Tone = 'ink'): PanelDsl => ({
  type: 'kv',
  label,
  value,
  tone,
})
const detail = (text: string): PanelDsl => ({ type: 'text', text, tone: 'dim', size: 'sm' })
const meter = (name: string, value: string, tone: Tone) =>
  col(label(name, 'dim', 'xs'), { type: 'bar', value, tone, showValue: true })
const divider: PanelDsl = { type: 'divider', tone: 'faint' }

export const panelPresets: readonly PanelPreset[] = [
  {
    id: 'status',
    name: '状态栏',
    description: '适合生命、体力、好感度等数值',
    dsl: card(label('当前状态', 'dim', 'xs'), spread(label('$1', 'dim', 'sm'), value('$2', 'good', 'md')), {
      type: 'bar',
      value: '$2',
      tone: 'good',
    }),
  },
  {
    id: 'character',
    name: '人物卡',
    description: '展示角色身份、状态和简介',
    dsl: card(
      row(
        { gap: 'sm' },
        { type: 'image', ref: 'avatar:char', fit: 'cover' },
        col(
          row({ gap: 'sm' }, value('$1', 'ink', 'lg'), { ...chip('$2', 'accent'), size: 'xs' }),
          detail('$3'),
        ),
      ),
    ),
  },
  {
    id: 'environment',
    name: '环境数据',
    description: '时间、天气和场景描述',
    dsl: card(label('环境', 'faint', 'xs'), grid(kv('时间', '$1', 'accent'), kv('天气', '$2')), divider, {
      type: 'text',
      text: '$3',
      size: 'sm',
    }),
  },
  {
    id: 'notebook',
    name: '记事本',
    description: '带纸张外框的事件记录',
    dsl: { ...card(label('$1', 'ink', 'lg'), detail('$2')), pad: 'lg' },
  },
  {
    id: 'tags',
    name: '标签墙',
    description: '用多个标签呈现线索或关系',
    dsl: card(
      label('$1', 'faint', 'xs'),
      row({ gap: 'xs', wrap: true }, chip('$2', 'accent'), chip('$3', 'good'), chip('$4', 'warn')),
    ),
  },
  {
    id: 'affinity',
    name: '好感度',
    description: '一个角色的两条对立数值，如信任与戒备',
    dsl: card(
      spread(label('关系', 'faint', 'xs'), value('$1', 'ink', 'sm')),
      meter('信任', '$2', 'good'),
      meter('戒备', '$3', 'warn'),
    ),
  },
  {
    id: 'inventory',
    name: '随身物品',
    description: '四格网格，适合装备、道具和携带物',
    dsl: card(
      label('随身物品', 'faint', 'xs'),
      grid(kv('主手', '$1', 'accent'), kv('副手', '$2'), kv('衣着', '$3'), kv('口袋', '$4')),
    ),
  },
  {
    id: 'clue',
    name: '线索卡',
    description: '标题、详情和可信度点阵',
    dsl: card(
      spread(label('线索', 'accent', 'xs')),
      value('$1', 'ink', 'lg'),
      detail('$2'),
      divider,
      row({ gap: 'xs' }, label('可信度', 'dim', 'xs'), { type: 'dots', value: '$3', max: 5, tone: 'accent' }),
    ),
  },
]

/** A copy of the preset's tree in the story's language. */
export function presetPanelDsl(id: string, lang?: string): PanelDsl | null {
  const preset = panelPresets.find(preset => preset.id === id)
  return preset ? stampPanelDslVersion(localizeCardLabels(preset.dsl, lang)) : null
}
