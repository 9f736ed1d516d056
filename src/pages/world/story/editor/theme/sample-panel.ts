import type { PanelDsl, PanelWord } from '@/features/story/panel/dsl'
import { t } from '@/texts'

type Tone = PanelWord<'tone'>

const word = (key: string) => t(`story.themeStyle.previewDsl.${key}`)
const caption = (key: string): PanelDsl => ({ type: 'label', text: word(key), tone: 'dim', size: 'xs' })
const chip = (key: string, tone: Tone): PanelDsl => ({ type: 'chip', text: word(key), tone })
const meter = (key: string, value: string, tone: Tone): PanelDsl => ({
  type: 'col',
  gap: 'xs',
  children: [caption(key), { type: 'bar', value, tone, showValue: true }],
})

/** A card that uses every tone, in the interface language. */
export const themePreviewSampleDsl = (): PanelDsl => ({
  v: 1,
  type: 'card',
  pad: 'md',
  gap: 'sm',
  children: [
    {
      type: 'row',
      gap: 'sm',
      align: 'between',
      children: [
        { ...caption('panel'), size: 'sm' },
        { ...chip('accent', 'accent'), size: 'sm' },
      ],
    },
    {
      type: 'grid',
      cols: 2,
      gap: 'sm',
      children: [
        { type: 'kv', label: word('time'), value: '17:42', tone: 'accent' },
        { type: 'kv', label: word('weather'), value: word('foggy'), tone: 'ink' },
      ],
    },
    { type: 'divider', tone: 'faint' },
    { type: 'text', text: word('body'), size: 'sm' },
    meter('trust', '62', 'good'),
    meter('guard', '28', 'warn'),
    {
      type: 'row',
      gap: 'xs',
      children: [caption('confidence'), { type: 'dots', value: '3', max: 5, tone: 'accent' }],
    },
    {
      type: 'row',
      gap: 'xs',
      wrap: true,
      children: [chip('punctual', 'accent'), chip('avoidsEyeContact', 'good'), chip('injuredHand', 'bad')],
    },
  ],
})
