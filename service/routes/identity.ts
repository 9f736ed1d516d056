import { identityOf, identityStatus } from '../identity'
import type { Service } from '../service'

export function identity(service: Service) {
  service.on('GET /user/identity-auth/status', identityStatus)
  service.on('GET /user/verified', call => !!identityOf(call).person)
}
