import type { Service } from '../service'

export function user(service: Service) {
  service.on(
    'GET /user/pub-config',
    () => ({ name: 'Quenvale', year: '2026', allowUserRegister: true, enableMobileRegister: true }),
    {
      isPublic: true,
    },
  )
  service.on('GET /user/info', ({ user: { password: _, ...info } }) => info)
  service.on('POST /user/identity-auth/age-confirmation', ({ user }) => {
    user.ageConfirmed = true
  })
}
