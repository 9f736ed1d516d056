import { asker } from '@/shell/dialogs'

export interface CaptchaChallenge {
  id: string
  type: 'SLIDER' | 'ROTATE' | 'CONCAT' | 'WORD_IMAGE_CLICK'
  backgroundImage: string
  /** The movable piece, the turning disc or the words to tap. */
  templateImage?: string
  /** CONCAT: the source picture's height, and the row of the cut, counted from the bottom. */
  backgroundImageHeight?: number
  data?: { randomY: number }
}

export interface CaptchaTrackPoint {
  x: number
  y: number
  type: 'down' | 'move' | 'up' | 'click'
  /** ms since the track began. */
  t: number
}

/** The recorded gesture, which the service verifies. */
export interface CaptchaTrack {
  id?: string
  startTime?: number
  stopTime?: number
  startX?: number
  startY?: number
  left?: number
  top?: number
  trackList?: CaptchaTrackPoint[]
  bgImageWidth: number
  bgImageHeight: number
  templateImageWidth: number
  templateImageHeight: number
}

/** The `captchaData` of a request. */
export interface CaptchaResult {
  id: string
  data: CaptchaTrack
}

const captcha = asker<void, CaptchaResult | null>(null)

/**
 * Shows a captcha and returns the answer, or null if the user closes it. The service verifies the answer with the
 * request that carries it.
 */
export const askCaptcha = captcha.ask
/** The pending captcha request, which `CaptchaLayer` shows. */
export const openCaptcha = captcha.open
