import type { Facility } from '../phone'

const device: Facility = ({ model }) => ({
  deviceId: `local-${model}`,
  deviceModel: `Simulated ${model}`,
  ...(model === 'iphone' ? { osName: 'ios', osVersion: '17.5' } : { osName: 'android', osVersion: '14' }),
})
export default device
