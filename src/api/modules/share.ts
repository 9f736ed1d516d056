import { call } from '../call'

export const share = {
  shareVault: call()('POST /app/share/vault'),
  shareVaultItem: call()('POST /app/share/vault/item'),
  shareWacal: call()('POST /app/share/wacal'),
  shareStory: call()('POST /app/share/story'),
  sharePlan: call()('POST /app/share/plan'),
  shareItem: call()('POST /app/share/item'),
  shareAgent: call()('POST /app/share/agent'),
  claimAgentTrial: call()('POST /app/share/agent/claim'),
  claimStoryTrial: call()('POST /app/share/story/claim'),
}
