import type { StoryServicePref } from '../../src/api/modules/story'
import { pageOf } from '../paging'
import { Refusal, type Call, type Service } from '../service'
import { findPerson, isBlocking, isFollowing } from '../world/social'
import { userSlice } from '../state'
import { allStories } from '../story/stories'
import { storyPlaysOf } from '../story/plays'

export const readerPrefOf = userSlice((): StoryServicePref => ({
  fontScale: 3,
  lineMode: 'cozy',
  typeSpeed: 3,
  backgroundDepth: 50,
  readSpeed: 100,
  ttsVoiceId: '',
  tileConsumeEnabled: false,
}))

function ownStory(call: Call) {
  const found = allStories(call).find(({ id }) => String(id) === call.params.storyId)
  if (found?.authorUserId !== call.user.id) throw new Refusal(404, '这个剧本已经不在了')
  return found
}

export function story(service: Service) {
  service.on('GET /app/story/mine', call =>
    pageOf(
      allStories(call).filter(({ authorUserId }) => authorUserId === call.user.id),
      call.query,
    ),
  )
  service.on('POST /app/story/{storyId}/publish', call => {
    const found = ownStory(call)
    if (!found.title) throw new Refusal(400, '剧本还没有标题，先去起个名字吧')
    Object.assign(found, { status: 'pending', auditReason: null, updateDate: Date.now() })
  })
  service.on('POST /app/story/{storyId}/unpublish', call => {
    Object.assign(ownStory(call), { status: 'draft', updateDate: Date.now() })
  })
  service.on('DELETE /app/story/{storyId}', call => {
    allStories(call).splice(allStories(call).indexOf(ownStory(call)), 1)
  })
  service.on(
    'GET /app/story/reader/feed',
    call => {
      const { scope, authorUserId: askedAuthor } = call.query
      const isListed = (author: number) =>
        askedAuthor
          ? askedAuthor === String(author)
          : scope === 'following'
            ? isFollowing(call, call.user?.id, author)
            : !isBlocking(call, call.user?.id, author)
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
    },
    { isPublic: true },
  )
  service.on('GET /app/story/reader/plays', call => pageOf(storyPlaysOf(call).plays, call.query))
  service.on('DELETE /app/story/reader/play/{playId}', call => {
    const own = storyPlaysOf(call)
    own.plays = own.plays.filter(({ playId }) => String(playId) !== call.params.playId)
  })
  service.on('POST /app/story/upload-cover', ({ body }) => service.keepUpload(body.file, 'story'))
  service.on('POST /app/story/reader/pref', call => {
    const pref = readerPrefOf(call)
    const { tileConsumeEnabled = pref.tileConsumeEnabled, ...patch } = call.body
    return Object.assign(pref, patch, { tileConsumeEnabled: !!tileConsumeEnabled })
  })
}
