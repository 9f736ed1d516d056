import { randomUUID } from 'node:crypto'
import type { Route } from '../../src/api/routes'
import { isSolved, makePuzzle } from '../captcha'
import { drawPictureCode } from '../picture-code'
import { Refusal, type Call, type Handler, type Service } from '../service'
import type { State, User } from '../state'

/** Every code that the stand-in "sends" by SMS or e-mail. */
const sentCode = '123456'

const findUser = (state: State, account: string): User | undefined =>
  state.users.find(({ username, mobile, email }) => account && [username, mobile, email].includes(account))

function checkCode(code: unknown) {
  if (code !== sentCode) throw new Refusal(10040, '验证码不正确')
}

function checkPassword(password: unknown) {
  const text = String(password ?? '')
  if (text.length < 8 || !/[a-z]/.test(text) || !/[A-Z]/.test(text) || !/[^a-zA-Z0-9]/.test(text))
    throw new Refusal(10041, '密码至少 8 位，需含大写字母、小写字母和特殊字符')
}

/** A puzzle counts once, whether it was solved or not. */
function checkPuzzle({ state, body: { captchaData } }: Call) {
  const puzzle = state.puzzles.get(captchaData?.id)
  state.puzzles.delete(captchaData?.id)
  if (!puzzle || !isSolved(puzzle, captchaData.data ?? {})) throw new Refusal(10042, '安全验证未通过，请重试')
}

function checkPictureCode({ state, body }: Call) {
  const code = state.pictureCodes.get(body.captchaId)
  if (!code || code !== body.captcha) throw new Refusal(10043, '图形验证码错误')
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
    createDate: new Date().toLocaleString('sv-SE'),
    ...record,
  }
  users.push(user)
  return user
}

const accountField = (type: string) => (type === 'email' ? 'email' : type === 'phone' ? 'mobile' : 'username')

const shown = ({ password: _, ...record }: User) => record

const signedIn = (state: State, user: User, newlyRegistered = false) => ({
  token: { token: state.signIn(user), expire: 2_592_000 },
  userInfo: shown(user),
  newlyRegistered,
})

export function user(service: Service) {
  const open = <R extends Route>(route: R, handler: Handler<R>) =>
    service.on(route, handler, { isPublic: true })

  open('GET /user/pub-config', ({ state, context }) => ({
    exportGuideUrl: new URL('/docs/', context.req.url).href,
    ...state.pubConfig,
  }))
  open('POST /app/version/v1/check', ({ state }) => state.appUpdate)
  service.on('POST /user/image', ({ body }) => service.keepUpload(body.file, 'user'))
  service.on('GET /user/info', ({ user }) => shown(user))
  service.on('POST /user/time-zone', () => {})
  service.on('POST /user/identity-auth/age-confirmation', ({ user }) => {
    user.ageConfirmed = true
  })

  // ---- signing in ----------------------------------------------------------------------------------------

  open('POST /user/genCaptcha', ({ state }) => {
    const type = state.puzzleTypes[Math.floor(Math.random() * state.puzzleTypes.length)]
    const { challenge, puzzle } = makePuzzle(type)
    state.puzzles.set(challenge.id, puzzle)
    return challenge
  })
  open('POST /user/captchaSmsSend', call => checkPuzzle(call))
  open('POST /user/captchaLoginRegister', call => {
    const { state, body } = call
    const known = findUser(state, body.username)
    if (body.captchaData) {
      checkPuzzle(call)
      if (!known?.password || known.password !== body.password) throw new Refusal(10044, '账号或密码错误')
      return signedIn(state, known)
    }
    checkCode(body.mobileCaptcha)
    return signedIn(state, known ?? addUser(state, { [accountField(body.type)]: body.username }), !known)
  })

  open('POST /user/oauth/login', ({ state, body }) => {
    const known = state.users.find(({ id }) => id === state.outsideAccounts.get(body.provider))
    if (known) return { needBind: false, token: signedIn(state, known) }
    const bindToken = randomUUID()
    state.bindTokens.set(bindToken, body.provider)
    return { needBind: true, bindToken, nickname: body.nickname ?? '' }
  })
  open('POST /user/oauth/bind', ({ state, body }) => {
    const provider = state.bindTokens.get(body.bindToken)
    if (!provider) throw new Refusal(10045, '绑定已失效，请重新登录')
    checkCode(body.mobileCaptcha)
    if (findUser(state, body.account)) throw new Refusal(10046, '该账号已被绑定')
    const added = addUser(state, { [accountField(body.type)]: body.account })
    state.bindTokens.delete(body.bindToken)
    state.outsideAccounts.set(provider, added.id)
    return signedIn(state, added, true)
  })

  // ---- registration and passwords ------------------------------------------------------------------------

  open('GET /user/captcha', ({ state, query }) => {
    const { code, image } = drawPictureCode()
    state.pictureCodes.set(query.uuid, code)
    return new Response(image, { headers: { 'Content-Type': 'image/png' } })
  })
  open('POST /user/smsVerification', call => checkPictureCode(call))
  open('POST /user/register', call => {
    const { state, body } = call
    if (!state.pubConfig.allowUserRegister) throw new Refusal(10047, '当前不允许普通用户注册')
    checkPictureCode(call)
    if (body.type !== 'username') checkCode(body.mobileCaptcha)
    checkPassword(body.password)
    if (findUser(state, body.username)) throw new Refusal(10048, '该账号已注册')
    state.pictureCodes.delete(body.captchaId)
    addUser(state, { [accountField(body.type)]: body.username, password: body.password })
  })
  open('PUT /user/retrieve-password', ({ state, body }) => {
    const known = findUser(state, body.phone)
    if (!known) throw new Refusal(10049, '该账号不存在')
    checkCode(body.code)
    checkPassword(body.password)
    known.password = body.password
  })
  service.on('PUT /user/change-password', ({ user, body }) => {
    if (user.password !== body.password) throw new Refusal(10050, '旧密码错误')
    user.password = body.newPassword
  })
}
