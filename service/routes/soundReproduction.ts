import type { Service } from '../service'

export function soundReproduction(service: Service) {
  service.on('GET /user/identity-auth/status', ({ user: { ageConfirmed = false } }) => ({
    verified: false,
    ageConfirmed,
  }))
}
