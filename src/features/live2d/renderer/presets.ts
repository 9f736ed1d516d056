/** Values by the id of a model parameter. A model ignores those that it lacks. */
export type Preset = Record<string, number>

const smile = (value: number) => ({ ParamEyeLSmile: value, ParamEyeRSmile: value })
const brows = (value: number) => ({ ParamBrowLY: value, ParamBrowRY: value })

// prettier-ignore
export const live2dMoodPresets: Record<string, Preset | undefined> = {
  idle: {
    ParamMouthOpenY: 0, ParamMouthForm: 0.08, ...smile(0), ParamCheek: 0, ...brows(0),
    ParamAngleX: 0, ParamAngleY: 0, ParamAngleZ: 0, ParamBodyAngleX: 0, ParamBodyAngleY: 0, ParamBodyAngleZ: 0,
  },
  thinking: {
    ParamMouthOpenY: 0, ParamMouthForm: -0.12, ParamEyeBallX: 0.18, ParamEyeBallY: 0.08, ...brows(0.15),
    ParamAngleX: -5, ParamAngleY: 4, ParamAngleZ: -4, ParamBodyAngleX: -3, ParamBodyAngleY: 2,
  },
  happy: {
    ParamMouthForm: 0.8, ...smile(0.85), ParamCheek: 0.75, ...brows(0.2),
    ParamAngleY: -2, ParamBodyAngleY: -4,
  },
  comfort: {
    ParamMouthForm: 0.35, ...smile(0.35), ParamCheek: 0.25, ...brows(0.08),
    ParamAngleX: 4, ParamAngleZ: 5, ParamBodyAngleZ: 2,
  },
  surprised: {
    ParamMouthForm: 0.12, ParamMouthOpenY: 0.65, ParamEyeLOpen: 1.35, ParamEyeROpen: 1.35, ...brows(0.7),
    ParamAngleY: -6, ParamBodyAngleY: -8,
  },
  sad: {
    ParamMouthForm: -0.45, ParamMouthOpenY: 0.05, ParamBrowLForm: -0.35, ParamBrowRForm: -0.35, ...brows(-0.25),
    ParamAngleY: 6, ParamAngleZ: -3, ParamBodyAngleY: 5,
  },
  speaking: { ParamMouthForm: 0.32, ...smile(0.35), ParamCheek: 0.18 },
}

export const live2dPosePresets: Record<string, Preset | undefined> = {
  lean: { ParamBodyAngleY: -8, ParamAngleY: -3 },
  tilt: { ParamBodyAngleZ: 6, ParamAngleZ: 8 },
  attentive: { ParamBodyAngleX: 4, ParamAngleX: -4, ParamEyeBallY: -0.12 },
}
