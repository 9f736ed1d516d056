// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ApiError } from '@/api/errors'
import { currentToast } from '@/shell/toast'
import { agentQuotaErrorCode, handleAgentQuotaError, showAgentQuotaGate } from './agent-quota'

const refused = (code: number | string) => new ApiError(200, { code, msg: '', data: null }, '')

test.each([
  [refused(55008), 55008],
  [refused(55009), 55009],
  [refused('55008'), null],
  [refused(55005), null],
  [new Error('55008'), null],
])('%o is a doll limit error: %o', (error, code) => {
  expect(agentQuotaErrorCode(error)).toBe(code)
  if (!code) expect(handleAgentQuotaError(error)).toBe(false)
})

test('without a quota, the message of the service is shown', async () => {
  await showAgentQuotaGate({ quota: null })
  expect(currentToast.value).toBeNull()
  await showAgentQuotaGate({ quota: null, fallbackMsg: '娃屋住满了' })
  expect(currentToast.value?.title).toBe('娃屋住满了')
})
