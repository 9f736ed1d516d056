import type { DailyQuota } from '../../src/api/modules/story-drafting'
import { spend } from '../chat/allowance'
import { isMember } from '../payment/membership'
import { Refusal, type Service } from '../service'
import { userSlice, type UserScope } from '../state'
import { composeMarkdown, importPrompt, importStory } from '../story/drafting'
import { cardUsagePrompt, generateCardUsage, generateTheme, themePrompt } from '../story/generation'
import { requireStoryAllowance } from '../story/plays'

const memberDailyLimits = { compose: 3, cards: 10, theme: 10 }
type Tool = keyof typeof memberDailyLimits

/** When each tool was used, in ms. */
const draftingUsesOf = userSlice((): Record<Tool, number[]> => ({ compose: [], cards: [], theme: [] }))

function quotaOf(scope: UserScope, tool: Tool): DailyQuota {
  const memberDailyLimit = memberDailyLimits[tool]
  const dailyLimit = isMember(scope) ? memberDailyLimit : 0
  const used = draftingUsesOf(scope)[tool].filter(time => time >= new Date().setHours(0, 0, 0, 0)).length
  return { memberDailyLimit, dailyLimit, remaining: Math.max(0, dailyLimit - used) }
}

/** A refused run does not count. */
function withinQuota<Result>(scope: UserScope, tool: Tool, run: () => Result) {
  if (!isMember(scope)) throw new Refusal(55006, { zh: '这是会员功能', en: 'This one is for members' })
  if (!quotaOf(scope, tool).remaining)
    throw new Refusal(55007, { zh: '今日次数用完了', en: "That's all for today" })
  const result = run()
  draftingUsesOf(scope)[tool].push(Date.now())
  return { ...result, quota: { ...quotaOf(scope, tool), member: true } }
}

const engineOf = ({ engine }: { engine?: string }) => engine || 'chapter-beat'

export function storyDrafting(service: Service) {
  service.on('GET /app/story/engines', () => [
    { code: 'chapter-beat', name: '快捷剧本', hasChapters: true, readerPlaysRole: false },
    { code: 'cocreate', name: 'OC世界', hasChapters: false, readerPlaysRole: false },
    { code: 'otome', name: '乙女向', hasChapters: false, readerPlaysRole: true },
  ])
  service.on('GET /app/story/import/prompt', ({ query }) =>
    importPrompt(engineOf(query), query.lang ?? 'zh-CN'),
  )
  service.on('POST /app/story/import-markdown', call =>
    importStory(call, engineOf(call.body), call.body.markdown, call.body.truncate),
  )
  service.on('GET /app/story/compose/quota', call => ({
    ...quotaOf(call, 'compose'),
    member: isMember(call),
  }))
  service.on('POST /app/story/compose', call =>
    withinQuota(call, 'compose', () => {
      const engine = engineOf(call.body)
      const markdown = composeMarkdown({ ...call.body, engine })
      requireStoryAllowance(call)
      spend(call, markdown, true)
      return { markdown, result: importStory(call, engine, markdown) }
    }),
  )
  service.on('GET /app/story/card-usage/quota', call => ({
    ...quotaOf(call, 'cards'),
    ...cardUsagePrompt(call.query.lang),
  }))
  service.on('POST /app/story/card-usage/generate', call =>
    withinQuota(call, 'cards', () => generateCardUsage(call.body.prompt, call.body.lang)),
  )
  service.on('GET /app/story/theme/quota', call => ({ ...quotaOf(call, 'theme'), ...themePrompt }))
  service.on('POST /app/story/theme/generate', call =>
    withinQuota(call, 'theme', () => generateTheme(call.body.prompt)),
  )
}
