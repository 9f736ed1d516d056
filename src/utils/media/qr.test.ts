import { expect, test, vi } from 'vitest'
import { qrImageUrl, qrMatrix, shareQrImageUrl } from './qr'

const config = vi.hoisted(() => ({ qrImageServiceUrl: '' }))
vi.mock('@/config', async original => Object.assign(config, await original()))

test.each([' ', 'x'.repeat(3000)])('an empty or overlong link has no code (%#)', link => {
  expect([qrMatrix(link), qrImageUrl(link)]).toEqual([undefined, ''])
})

test('a share link leaves the device only when the build names a QR image service', () => {
  const link = 'https://quenvale.test/s?a=1&b=2'
  expect(shareQrImageUrl(link, 220)).toMatch(/^data:image\/svg/)
  config.qrImageServiceUrl = 'https://qr.test/make'
  expect(shareQrImageUrl(link, 220)).toBe(
    `https://qr.test/make?size=220x220&margin=0&data=${encodeURIComponent(link)}`,
  )
})
