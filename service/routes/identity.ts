import type { MainlandIdentity } from '../../src/api/modules/identity'
import { ageOf, identityOf, identityStatus, reviewDocuments } from '../account/identity'
import { Refusal, type Service } from '../service'
import { checkCode } from './user'

/** The birthday that an identity card number holds. Any number with a real date in the past is accepted. */
function birthdayOf(idCard: string): string {
  const digits = idCard.length === 15 ? `19${idCard.slice(6, 12)}` : idCard.slice(6, 14)
  const birthday = digits.replace(/^(\d{4})(\d\d)/, '$1-$2-')
  const isDate = new Date(birthday).toJSON()?.startsWith(birthday)
  if (!isDate || ageOf(birthday) < 0)
    throw new Refusal(10060, { zh: '身份证号不正确', en: 'Invalid ID number' })
  return birthday
}

function checkFactors({ realName, idCard, mobileCaptcha }: MainlandIdentity) {
  checkCode(mobileCaptcha)
  return { name: realName, birthday: birthdayOf(idCard) }
}

export function identity(service: Service) {
  service.on('GET /user/identity-auth/status', identityStatus)
  service.on('GET /user/verified', call => !!identityOf(call).person)

  service.on('POST /user/verified', call => {
    const identity = identityOf(call)
    if (identity.person)
      throw new Refusal(10061, { zh: '该账号已完成实名认证', en: 'This account is already verified' })
    Object.assign(identity, { person: checkFactors(call.body), review: undefined })
  })

  service.on('POST /user/identity-auth/re-verify', call => {
    const identity = identityOf(call)
    if (!identityStatus(call).reauthAllowed)
      throw new Refusal(10062, {
        zh: '距上次变更不足 3 个月',
        en: 'Less than three months since your last change',
      })
    const person = checkFactors(call.body)
    if (person.name !== identity.person?.name)
      throw new Refusal(10063, {
        zh: '姓名与原认证不一致',
        en: 'Name does not match the original verification',
      })
    Object.assign(identity, { person, changedAt: Date.now() })
  })

  service.on('POST /user/identity-auth/guardian-consent', call => {
    const { guardianName, guardianIdNo, guardianPhone, mobileCaptcha } = call.body
    const identity = identityOf(call)
    if (!identity.person)
      throw new Refusal(50053, { zh: '请先完成实名认证', en: 'Verify your identity first' })
    checkCode(mobileCaptcha)
    if (ageOf(birthdayOf(guardianIdNo)) < 18)
      throw new Refusal(10064, { zh: '监护人须年满 18 周岁', en: 'The guardian must be 18 or over' })
    identity.guardian = { name: guardianName, phone: guardianPhone, consentTime: Date.now() }
  })

  service.on('POST /user/identity-auth/image', ({ body }) => service.keepUpload(body.file, 'identity'))
  service.on('POST /user/identity-auth/overseas', call => {
    const { realName, frontImageUrl, backImageUrl } = call.body
    if (!service.files.has(frontImageUrl) || !service.files.has(backImageUrl))
      throw new Refusal(10065, { zh: '请上传证件正反面', en: 'Please upload both sides of the document' })
    reviewDocuments(identityOf(call), realName)
  })
}
