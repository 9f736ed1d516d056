/** The reader shows the title block and the setting first, then the conversation. */
export const introStages = { BRIEF: 'brief', CHAT: 'chat' } as const

export type IntroStage = (typeof introStages)[keyof typeof introStages]
