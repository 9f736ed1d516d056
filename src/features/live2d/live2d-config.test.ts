import { expect, test } from 'vitest'
import { agentHasLive2d } from './live2d-config'

const there = { live2dEnabled: 'true', live2dModelUrl: 'models/a.json' }

test.each([
  ['on, and nobody objected', there, true],
  ['approved in capitals', { ...there, live2dAuditStatus: 'APPROVED', live2dAssetStatus: 'Enabled' }, true],
  ['the URL in the manifest', { live2dEnabled: 1, live2dManifest: '{"model":"a.json"}' }, true],
  ['no URL', { live2dEnabled: 1, live2dManifest: '{broken' }, false],
  ['off', { ...there, live2dEnabled: 0 }, false],
  ['not approved yet', { ...there, live2dAuditStatus: 'pending' }, false],
  ['refused as 0', { ...there, live2dAuditStatus: 0 }, false],
  ['taken away', { ...there, live2dAuditStatus: 'approved', live2dAssetStatus: 'disabled' }, false],
])('%s', (_, config, expected) => expect(agentHasLive2d(config)).toBe(expected))
