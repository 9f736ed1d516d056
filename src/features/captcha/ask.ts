import { asker } from '@/shell/dialogs'

export interface CaptchaChallenge {
  id: string
  type: 'SLIDER' | 'ROTATE' | 'CONCAT' | 'WORD_IMAGE_CLICK'
  backgroundImage: string
  /** The movable piece, the turning disc or the words to tap. */
  templateImage?: string
  /** CONCAT: height of the source picture and the row, counted from its foot, where it is cut. */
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

/** The recorded gesture; the service judges it. */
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

/** What a request carries as its `captchaData`. */
export interface CaptchaResult {
  id: string
  data: CaptchaTrack
}

const captcha = asker<void, CaptchaResult | null>(null)

/**
 * Sets the user a puzzle before a request that the service takes from people only. Null = closed without an answer.
 * Whether the answer is right the service tells in its reply to that request.
 */
export const askCaptcha = captcha.ask
/** What the app's captcha layer shows. */
export const openCaptcha = captcha.open
