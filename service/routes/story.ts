import { pageOf } from '../paging'
import { removeEntry } from '../records'
import { Refusal, type Call, type CallTo, type Service } from '../service'
import { lint, moderate } from '../story/checks'
import { addAsset, requestReview, setStatus } from '../story/review'
import { findPerson, isBlocking, isFollowing } from '../world/social'
import { allStories, newStoryId } from '../story/stories'

function ownStory(call: Call, storyId: unknown = call.params.storyId) {
  const found = allStories(call).find(({ id }) => String(id) === String(storyId))
  if (found?.authorUserId !== call.user.id)
    throw new Refusal(404, { zh: '这个剧本已经不在了', en: 'This story is no longer there' })
  return found
}

function saveStory(call: CallTo<'POST /app/story/save'>) {
  const { id, content, engine } = call.body
  const stories = allStories(call)
  const stored = id === undefined ? undefined : ownStory(call, id)
  moderate(content)
  const saved = stored ?? { id: newStoryId(call), authorUserId: call.user.id, engine, content, assets: [] }
  const { title, subtitle, cover } = content
  Object.assign(saved, { content, title, subtitle, coverUrl: cover })
  setStatus(saved, stored?.status === 'published' ? 'published' : 'draft')
  if (stored) removeEntry(stories, stored)
  stories.unshift(saved)
  return saved.id
}

export function story(service: Service) {
  service.on('GET /app/story/mine', call =>
    pageOf(
      allStories(call).filter(({ authorUserId }) => authorUserId === call.user.id),
      call.query,
    ),
  )
  service.on('GET /app/story/{storyId}', call => ownStory(call))
  service.on('GET /app/story/{storyId}/assets', call => ownStory(call).assets)
  service.on('POST /app/story/save', saveStory, { keepsFlags: true })
  service.on('POST /app/story/lint', ({ body }) => lint(body.content, body.engine))
  service.on('POST /app/story/{storyId}/publish', call => {
    const found = ownStory(call)
    moderate(found.content)
    const gap = lint(found.content, found.engine).find(({ level }) => level === 'error')
    if (gap) throw new Refusal(400, gap.message)
    requestReview(found)
  })
  service.on('POST /app/story/{storyId}/unpublish', call => {
    setStatus(ownStory(call), 'draft')
  })
  service.on('DELETE /app/story/{storyId}', call => {
    removeEntry(allStories(call), ownStory(call))
  })
  service.onPublic('GET /app/story/reader/feed', call => {
    const { scope, authorUserId: askedAuthor } = call.query
    function isListed(author: number) {
      if (askedAuthor) return askedAuthor === String(author)
      if (scope === 'following') return isFollowing(call, call.user?.id, author)
      return !isBlocking(call, call.user?.id, author)
    }
    const stories = allStories(call).filter(
      story => story.status === 'published' && isListed(story.authorUserId),
    )
    return pageOf(
      stories.map(story => {
        const author = findPerson(call, story.authorUserId)
        return { ...story, authorName: author?.nickname, authorAvatar: author?.avatar }
      }),
      call.query,
    )
  })
  service.on('POST /app/story/upload-cover', async call => {
    const { file, usage, storyId } = call.body
    const owner = usage === 'asset' ? ownStory(call, storyId) : undefined
    if (owner && owner.assets.length >= 5)
      throw new Refusal(400, { zh: '每本剧本最多 5 张素材', en: 'Up to 5 images per story' })
    const path = await service.keepUpload(file, 'story')
    if (owner) addAsset(owner, path)
    return path
  })
}
