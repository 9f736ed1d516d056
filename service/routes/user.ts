import { randomInt, randomUUID } from 'node:crypto'
import type { CaptchaResult, PictureCodeAnswer } from '../../src/api/modules/user'
import { isSolved, makePuzzle, puzzleTypes, type Puzzle } from '../captcha/puzzles'
import { findInviter, invitationsOf } from '../account/invitations'
import { drawPictureCode } from '../captcha/picture-code'
import { dateTimeOf } from '../dates'
import { Refusal, type Call, type Service } from '../service'
import { sampleUserId, slice, type State, type User } from '../state'

export const appConfigOf = slice<{ pubConfig: Record<string, unknown>; appUpdate: Record<string, unknown> }>(
  () => ({
    pubConfig: {
      name: 'Quenvale',
      year: '© 2026',
      allowUserRegister: true,
      enableMobileRegister: true,
      enableInvite: true,
      beianIcpNum: '沪ICP备00000000号',
      beianGaNum: '沪公网安备 31000000000000号',
    },
    appUpdate: { hasUpdate: false },
  }),
)

export const captchasOf = slice(() => ({
  /** The kinds to choose from. */
  puzzleTypes,
  /** The open puzzles by id. */
  puzzles: new Map<string, Puzzle>(),
  /** The digits of the picture codes, by the id that the client chose. */
  pictureCodes: new Map<string, string>(),
}))

export const oauthOf = slice(() => ({
  /** The user bound to each provider; the local phone has one account per provider. */
  userIds: new Map([
    ['qq', sampleUserId],
    ['apple', sampleUserId],
  ]),
  /** Providers waiting to be bound to a user, by bind token. */
  bindTokens: new Map<string, string>(),
}))

/** Every code that the stand-in "sends" by SMS or e-mail. */
const sentCode = '123456'

const findUser = (state: State, account: string): User | undefined =>
  state.users.find(({ username, mobile, email }) => account && [username, mobile, email].includes(account))

export function checkCode(code: unknown) {
  if (code !== sentCode) throw new Refusal(10040, { zh: '验证码不正确', en: 'Wrong verification code' })
}

function checkPassword(password: unknown) {
  const text = String(password ?? '')
  if (text.length < 8 || !/[a-z]/.test(text) || !/[A-Z]/.test(text) || !/[^a-zA-Z0-9]/.test(text))
    throw new Refusal(10041, {
      zh: '密码至少 8 位，需含大写字母、小写字母和特殊字符',
      en: 'Use at least 8 characters with a capital, a small letter and a symbol',
    })
}

/** A puzzle can be tried only once. */
function checkPuzzle(call: Call, { id, data }: CaptchaResult) {
  const { puzzles } = captchasOf(call)
  const puzzle = puzzles.get(id)
  puzzles.delete(id)
  if (!puzzle || !isSolved(puzzle, data))
    throw new Refusal(10042, {
      zh: '安全验证未通过，请重试',
      en: 'The security check failed, please try again',
    })
}

function checkPictureCode(call: Call & { body: PictureCodeAnswer }) {
  const code = captchasOf(call).pictureCodes.get(call.body.captchaId)
  if (!code || code !== call.body.captcha)
    throw new Refusal(10043, { zh: '图形验证码错误', en: 'Wrong image code' })
}

function addUser({ users }: State, record: Partial<User>): User {
  const id = Math.max(...users.map(user => user.id)) + 1
  const user: User = {
    id,
    username: `user${id}`,
    nickname: '',
    avatar: '',
    mobile: '',
    email: '',
    password: '',
    superAdmin: 0,
    createDate: dateTimeOf(Date.now()),
    ...record,
  }
  users.push(user)
  return user
}

const accountField = (type: string) => (type === 'email' ? 'email' : type === 'phone' ? 'mobile' : 'username')

const withoutPassword = ({ password: _, ...record }: User) => record

function signedIn(state: State, user: User, newlyRegistered = false) {
  if (user.cancelled) throw new Refusal(10052, { zh: '该账号已注销', en: 'This account has been deleted' })
  return {
    token: { token: state.signIn(user), expire: 2_592_000 },
    userInfo: withoutPassword(user),
    newlyRegistered,
  }
}

export function user(service: Service) {
  service.onPublic('GET /user/pub-config', call => ({
    exportGuideUrl: new URL('/docs/', call.context.req.url).href,
    ...appConfigOf(call).pubConfig,
  }))
  service.onPublic('POST /app/version/v1/check', call => appConfigOf(call).appUpdate)
  service.on('POST /user/image', ({ body }) => service.keepUpload(body.file, 'user'))
  service.on('GET /user/info', ({ user }) => withoutPassword(user))
  service.on('POST /user/time-zone', () => {})
  service.on('POST /user/identity-auth/age-confirmation', ({ user, body }) => {
    user.ageConfirmed = true
    user.declaredMinor = body.minor
  })
  service.on('PUT /user/profile', ({ user, body }) => {
    const { nickname, sex, birthday, hobbies, bio, avatar, backgroundUrl } = body
    Object.assign(user, {
      nickname,
      sex: Number(sex) || undefined,
      birthday,
      hobbies,
      bio,
      avatar,
      backgroundUrl,
    })
  })
  service.on('POST /user/canal', call => {
    call.user.cancelled = true
    const { userIds } = oauthOf(call)
    for (const [provider, id] of userIds) if (id === call.user.id) userIds.delete(provider)
  })

  // ---- signing in ----------------------------------------------------------------------------------------

  service.onPublic('POST /user/genCaptcha', call => {
    const { puzzleTypes: types, puzzles } = captchasOf(call)
    const { challenge, puzzle } = makePuzzle(types[randomInt(types.length)])
    puzzles.set(challenge.id, puzzle)
    return challenge
  })
  service.onPublic('POST /user/captchaSmsSend', call => checkPuzzle(call, call.body.captchaData))
  service.onPublic('POST /user/captchaLoginRegister', call => {
    const { state, body } = call
    const known = findUser(state, body.username)
    if (body.captchaData) {
      checkPuzzle(call, body.captchaData)
      if (!known?.password || known.password !== body.password)
        throw new Refusal(10044, { zh: '账号或密码错误', en: 'Wrong account or password' })
      return signedIn(state, known)
    }
    checkCode(body.mobileCaptcha)
    if (known) return signedIn(state, known)
    const added = addUser(state, { [accountField(body.type)]: body.username })
    const inviter = findInviter(call, body.inviteCode)
    if (inviter) invitationsOf(call).inviters.set(added.id, inviter.id)
    return signedIn(state, added, true)
  })

  service.onPublic('POST /user/oauth/login', call => {
    const { state, body } = call
    const { userIds, bindTokens } = oauthOf(call)
    const known = state.users.find(({ id }) => id === userIds.get(body.provider))
    if (known) return { needBind: false, token: signedIn(state, known) }
    const bindToken = randomUUID()
    bindTokens.set(bindToken, body.provider)
    return { needBind: true, bindToken, nickname: body.nickname ?? '' }
  })
  service.onPublic('POST /user/oauth/bind', call => {
    const { state, body } = call
    const { userIds, bindTokens } = oauthOf(call)
    const provider = bindTokens.get(body.bindToken)
    if (!provider)
      throw new Refusal(10045, {
        zh: '绑定已失效，请重新登录',
        en: 'This took too long, please log in again',
      })
    checkCode(body.mobileCaptcha)
    if (findUser(state, body.account))
      throw new Refusal(10046, { zh: '该账号已被绑定', en: 'This account is linked to another login' })
    const added = addUser(state, { [accountField(body.type)]: body.account })
    bindTokens.delete(body.bindToken)
    userIds.set(provider, added.id)
    return signedIn(state, added, true)
  })

  service.on('GET /user/oauth/bindings', call =>
    ['qq', 'wechat', 'apple'].map(provider => ({
      provider,
      bound: oauthOf(call).userIds.get(provider) === call.user.id,
    })),
  )
  service.on('POST /user/oauth/bindThird', call => {
    const { userIds } = oauthOf(call)
    if (userIds.has(call.body.provider))
      throw new Refusal(10051, {
        zh: '该第三方账号已注册，请先注销原账号',
        en: 'That login has an account of its own, please delete it first',
      })
    userIds.set(call.body.provider, call.user.id)
  })

  // ---- registration and passwords ------------------------------------------------------------------------

  service.onPublic('GET /user/captcha', call => {
    const { code, image } = drawPictureCode()
    captchasOf(call).pictureCodes.set(call.query.uuid, code)
    return new Response(image, { headers: { 'Content-Type': 'image/png' } })
  })
  service.onPublic('POST /user/smsVerification', call => checkPictureCode(call))
  service.onPublic('POST /user/register', call => {
    const { state, body } = call
    if (!appConfigOf(call).pubConfig.allowUserRegister)
      throw new Refusal(10047, { zh: '当前不允许普通用户注册', en: 'Signing up is closed at the moment' })
    checkPictureCode(call)
    if (body.type !== 'username') checkCode(body.mobileCaptcha)
    checkPassword(body.password)
    if (findUser(state, body.username))
      throw new Refusal(10048, { zh: '该账号已注册', en: 'This account exists already' })
    captchasOf(call).pictureCodes.delete(body.captchaId)
    addUser(state, { [accountField(body.type)]: body.username, password: body.password })
  })
  service.onPublic('PUT /user/retrieve-password', ({ state, body }) => {
    const known = findUser(state, body.phone)
    if (!known) throw new Refusal(10049, { zh: '该账号不存在', en: 'There is no such account' })
    checkCode(body.code)
    checkPassword(body.password)
    known.password = body.password
  })
  service.on('PUT /user/change-password', ({ user, body }) => {
    if (user.password !== body.password)
      throw new Refusal(10050, { zh: '旧密码错误', en: 'The old password is wrong' })
    user.password = body.newPassword
  })
}
