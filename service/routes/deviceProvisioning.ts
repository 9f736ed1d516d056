import type { Service } from '../service'

export function deviceProvisioning(service: Service) {
  service.on('GET /device-provisioning/config', () => ({ bleEnabled: false }))
}
