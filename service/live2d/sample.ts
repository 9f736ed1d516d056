import type { AgentConfigRecord } from '../../src/api/modules/agent'
import type { ExpressionFile, ModelSettings, MotionFile } from './formats'

const eyes = (open: number, smile: number) => ({
  EyeLOpen: open,
  EyeROpen: open,
  EyeLSmile: smile,
  EyeRSmile: smile,
})
const brows = (y: number, form = 0) => ({ BrowLY: y, BrowRY: y, BrowLForm: form, BrowRForm: form })

const expressions: Record<string, { label: string; values: Record<string, number> }> = {
  calm: { label: '平静', values: {} },
  happy: { label: '开心', values: { ...eyes(-1, 0.8), MouthForm: 0.7, MouthOpenY: 0.4, Cheek: 0.5 } },
  shy: {
    label: '害羞',
    values: { ...eyes(-0.2, 0.4), ...brows(0, -0.6), Cheek: 1.4, EyeBallX: -0.7, AngleY: -10 },
  },
  surprised: { label: '惊讶', values: { ...eyes(0.2, 0), ...brows(0.8), MouthOpenY: 0.6, O: 0.6 } },
  sad: { label: '委屈', values: { ...eyes(-0.2, 0), ...brows(-0.4, -1), MouthForm: -1.1, AngleY: -8 } },
}

/** A curve's values are spread evenly over the motion's seconds. */
const motions: {
  group: string
  name: string
  label: string
  seconds: number
  curves: Record<string, number[]>
}[] = [
  {
    group: 'Greet',
    name: 'wave',
    label: '挥手',
    seconds: 2.8,
    curves: { ArmR: [0, 1, 0.75, 1.05, 0.75, 1.05, 0.8, 0], AngleZ: [0, 14, 14, 0], MouthForm: [0.9] },
  },
  {
    group: 'Greet',
    name: 'curtsy',
    label: '行礼',
    seconds: 2.4,
    curves: {
      BodyAngleY: [0, -22, -22, 0],
      AngleY: [0, -22, -22, 0],
      ArmL: [0, 0.22, 0.22, 0],
      ArmR: [0, 0.22, 0.22, 0],
      EyeLOpen: [1, 0, 0, 1],
      EyeROpen: [1, 0, 0, 1],
    },
  },
  { group: 'Reply', name: 'nod', label: '点头', seconds: 1.5, curves: { AngleY: [0, -24, 6, -20, 0] } },
  {
    group: 'Reply',
    name: 'shake',
    label: '摇头',
    seconds: 1.7,
    curves: { AngleX: [0, -26, 26, -22, 18, 0] },
  },
  {
    group: 'Dance',
    name: 'sway',
    label: '跳舞',
    seconds: 3.4,
    curves: {
      BodyAngleZ: [0, 10, -10, 10, -10, 0],
      AngleZ: [0, 16, -16, 16, -16, 0],
      ArmL: [0, 0.2, 0.9, 0.2, 0.9, 0],
      ArmR: [0, 0.9, 0.2, 0.9, 0.2, 0],
    },
  },
]

const expressionPath = (name: string) => `expressions/${name}.exp3.json`
const motionPath = (name: string) => `motions/${name}.motion3.json`
const inGroup = (name: string) => motions.filter(({ group }) => group === name)

export const sampleModelUrl = '/live2d/sample/fei.model3.json'

const sampleSettings: ModelSettings = {
  FileReferences: {
    Expressions: Object.keys(expressions).map(Name => ({ Name, File: expressionPath(Name) })),
    Motions: Object.fromEntries(
      motions.map(({ group }) => [group, inGroup(group).map(({ name }) => ({ File: motionPath(name) }))]),
    ),
  },
  Groups: [
    { Name: 'EyeBlink', Ids: ['ParamEyeLOpen', 'ParamEyeROpen'] },
    { Name: 'LipSync', Ids: ['ParamMouthOpenY', 'ParamA', 'ParamI', 'ParamU', 'ParamE', 'ParamO'] },
  ],
}

/** The sample package's files by their path. */
export function sampleFiles(): Record<string, Uint8Array> {
  const files: Record<string, ModelSettings | ExpressionFile | MotionFile> = {
    'fei.model3.json': sampleSettings,
  }
  for (const [name, { values }] of Object.entries(expressions))
    files[expressionPath(name)] = {
      Parameters: Object.entries(values).map(([id, Value]) => ({ Id: `Param${id}`, Value })),
    }
  for (const { name, seconds, curves } of motions)
    files[motionPath(name)] = {
      Meta: { Duration: seconds },
      Curves: Object.entries(curves).map(([id, [first, ...rest]]) => ({
        Id: `Param${id}`,
        Segments: [
          0,
          first,
          ...rest.flatMap((value, step) => [0, (seconds * (step + 1)) / rest.length, value]),
        ],
      })),
    }
  return Object.fromEntries(
    Object.entries(files).map(([path, content]) => [path, Buffer.from(JSON.stringify(content))]),
  )
}

export const manifestOf = ({ FileReferences, Groups = [] }: ModelSettings) => ({
  expressions: FileReferences.Expressions ?? [],
  motions: FileReferences.Motions ?? {},
  parameters: Groups.flatMap(({ Ids }) => Ids),
})

/** The configuration of a doll whose owner has uploaded, placed and named the sample. */
export const sampleLive2dConfig = (): AgentConfigRecord => ({
  live2dEnabled: true,
  live2dAssetId: 'sample',
  live2dModelUrl: sampleModelUrl,
  live2dManifest: {
    name: '绯 · 谢幕礼服',
    ...manifestOf(sampleSettings),
    transform: { scale: 1, x: 0, y: 0.03 },
  },
  live2dActionMap: {
    expressions: Object.fromEntries(
      Object.entries(expressions).map(([name, { label }]) => [label, { name, file: expressionPath(name) }]),
    ),
    motions: Object.fromEntries(motions.map(({ name, label }) => [label, { name, file: motionPath(name) }])),
  },
})
