import type * as Sdk from '../../../../src/platform/advertising'
import type { Facility } from '../phone'

/** The advertising SDKs, which record what they are told in `service.phone.events`. Tracking is already allowed. */
const advertising: Facility = ({ model, record }) => {
  const recorder =
    (name: string) =>
    (...details: unknown[]) =>
      record({ name, details })

  const vesmoroTencentAction: Sdk.TencentActionPlugin = {
    isAvailable: () => true,
    initSdk: () => {},
    start: () => {},
    logAction: recorder('tencent.logAction'),
    getIdsJson: () => JSON.stringify({ data: [{ value: 'simulated-caid' }] }),
  }
  const vesmoroJuliangConvert: Sdk.JuliangConvertPlugin = {
    isAvailable: () => true,
    start: () => true,
    setUserUniqueId: recorder('juliang.setUserUniqueId'),
    analyseDeeplink: recorder('juliang.analyseDeeplink'),
    getClickId: () => '',
    getDeviceId: async () => 'simulated-device',
    getPackageName: () => 'test.quenvale',
    logRegister: recorder('juliang.logRegister'),
    logPurchase: recorder('juliang.logPurchase'),
  }
  const vesmoroOaid: Sdk.OaidPlugin = { getOaid: answer => answer('simulated-oaid') }
  const xhsAttributionPlugin: Sdk.XhsAttributionPlugin = {
    getIdentifiers: answer => answer({ caid1Md5: 'simulated' }),
    getBootTime: () => performance.timeOrigin / 1000,
  }
  const tracking: Sdk.TrackingPlugin = {
    getAuthorizationStatus: () => 3,
    requestAuthorization: answer => answer(),
    getAdvertisingId: () => '00000000-0000-0000-0000-000000000001',
    getFileCreationTime: () => 1_700_000_000,
  }

  const identifiers = model === 'iphone' ? { xhsAttributionPlugin, tracking } : { vesmoroOaid }
  return { plugins: { vesmoroTencentAction, vesmoroJuliangConvert, ...identifiers } }
}
export default advertising
