import type { CompletedTaskRecord, TaskSubmission, TileTask } from '../../src/api/modules/wa'
import { moveTiles } from '../chat/allowance'
import { dayFromNow, dateTimeOf } from '../dates'
import type { Stored } from '../language'
import { byId } from '../records'
import { Refusal } from '../service'
import { sampleUserId, userSlice, type User, type UserScope } from '../state'

type StoredTask = Stored<TileTask, 'title' | 'description' | 'linkLabel' | 'linkCopyText' | 'reviewRemark'>
type CompletedTask = Stored<CompletedTaskRecord, 'taskTitle'>

const tasksFor = (user: User): StoredTask[] => [
  {
    id: 1,
    title: { zh: '晒一晒你的娃', en: 'Show off your doll' },
    description: {
      zh: '发一篇带图的笔记，聊聊你和娃最近的一天，并带上话题。',
      en: 'Post a note with pictures about a day with your doll, and add the hashtag.',
    },
    rewardAmount: 1800,
    startTime: `${dayFromNow(-12)} 00:00:00`,
    endTime: `${dayFromNow(18)} 23:59:59`,
    imageUrls: ['photos/coat.svg', 'photos/cake.svg', 'photos/lane.svg'],
    linkUrl: 'example.com/notes',
    linkLabel: { zh: '去发笔记', en: 'Write a note' },
    linkCopyText: { zh: '#我和娃的一天', en: '#ADayWithMyDoll' },
  },
  {
    id: 2,
    title: { zh: '分享今天最喜欢的一句话', en: 'Share your favorite line of the day' },
    description: {
      zh: '把娃今天说过的一句话分享给朋友。',
      en: 'Share something that your doll said today with a friend.',
    },
    rewardAmount: 120,
    repeatCycle: 'DAILY',
    periodDone: 0,
    periodLimit: 1,
    startTime: `${dayFromNow(-30)} 00:00:00`,
  },
  {
    id: 3,
    title: { zh: '推荐一个好剧本', en: 'Recommend a good story' },
    description: {
      zh: '写下你玩过的剧本和推荐它的理由。',
      en: 'Name a story that you have played, and say why you recommend it.',
    },
    rewardAmount: 600,
    repeatCycle: 'WEEKLY',
    periodDone: 0,
    periodLimit: 2,
    startTime: `${dayFromNow(-20)} 00:00:00`,
    ...(user.id === sampleUserId && {
      submissionStatus: 'REJECTED',
      reviewRemark: {
        zh: '截图里看不到剧本的名字',
        en: 'The screenshot does not show the name of the story',
      },
      submittedContent: '推荐《雾港夜班车》，第二章的雨夜很好哭。',
      submittedImageUrls: ['photos/lane.svg'],
    }),
  },
  {
    id: 4,
    title: { zh: '初雪摄影会', en: 'First snow photo day' },
    description: { zh: '带娃去看今年的第一场雪。', en: 'Take your doll to see the first snow of the year.' },
    rewardAmount: 3600,
    startTime: `${dayFromNow(-40)} 00:00:00`,
    endTime: `${dayFromNow(-10)} 23:59:59`,
    expired: true,
  },
]

const sampleCompleted = (): CompletedTask[] => [
  {
    id: 1,
    taskTitle: { zh: '给娃拍一张证件照', en: 'Take an ID photo of your doll' },
    rewardAmount: 900,
    content: '给月见换了新大衣，在雪地里拍的。',
    imageUrls: ['photos/coat.svg', 'photos/snow.svg'],
    reviewTime: `${dayFromNow(-15)} 14:20:00`,
  },
]

const storedTasksOf = userSlice(user => ({
  tasks: tasksFor(user),
  completed: user.id === sampleUserId ? sampleCompleted() : [],
  /** Times of submission by task id, until the review. */
  pending: new Map<string, number>(),
  /** The day of the latest approval by task id. */
  approvedOn: new Map<string, string>(),
}))

const reviewDelay = 20_000
const shortestProof = 6

/** The simulated reviewer approves any proof that is not too short. */
function review(scope: UserScope, task: StoredTask, submitted: number) {
  const { completed, approvedOn } = storedTasksOf(scope)
  const { title, rewardAmount = 0, submittedContent: content, submittedImageUrls: imageUrls } = task
  if ((content ?? '').length < shortestProof) {
    Object.assign(task, {
      submissionStatus: 'REJECTED',
      reviewRemark: {
        zh: '说明太短了，请再写详细一些',
        en: 'Too short. Please tell us a little more',
      },
    })
    return
  }
  task.submissionStatus = 'APPROVED'
  task.periodDone = (task.periodDone ?? 0) + 1
  approvedOn.set(String(task.id), dayFromNow(0))
  const times = { submitTime: dateTimeOf(submitted), reviewTime: dateTimeOf(Date.now()) }
  completed.unshift({
    id: completed.length + 1,
    taskTitle: title,
    rewardAmount,
    content,
    imageUrls,
    ...times,
  })
  moveTiles(scope, { type: 'TASK_REWARD', amount: rewardAmount, remark: title })
}

/** Opens a repeating task again: at once while its period allows more, else when the next period has begun. */
function reopen(task: StoredTask, approvedOn: string) {
  const periodDays = task.repeatCycle === 'WEEKLY' ? 7 : 1
  if (approvedOn <= dayFromNow(-periodDays)) task.periodDone = 0
  if (task.submissionStatus === 'APPROVED' && task.periodDone! < task.periodLimit!)
    Object.assign(task, { submissionStatus: 'NONE', submittedContent: '', submittedImageUrls: [] })
}

/** The user's tasks, after the reviews that have become due. */
export function tasksOf(scope: UserScope) {
  const stored = storedTasksOf(scope)
  for (const task of stored.tasks) {
    const id = String(task.id)
    const submitted = stored.pending.get(id)
    if (submitted && Date.now() - submitted >= reviewDelay) {
      stored.pending.delete(id)
      review(scope, task, submitted)
    }
    const approvedOn = stored.approvedOn.get(id)
    if (approvedOn && task.periodLimit) reopen(task, approvedOn)
  }
  return stored
}

export const findTask = (scope: UserScope, taskId: string): StoredTask =>
  byId(tasksOf(scope).tasks, taskId, { zh: '任务不存在', en: 'This task does not exist' })

export function submitTask(scope: UserScope, taskId: string, { content, imageUrls }: TaskSubmission) {
  const task = findTask(scope, taskId)
  if (task.expired) throw new Refusal(400, { zh: '任务已结束', en: 'This task has ended' })
  if (task.submissionStatus === 'PENDING' || task.submissionStatus === 'APPROVED')
    throw new Refusal(400, { zh: '这个任务已经提交过了', en: 'You have already submitted this task' })
  Object.assign(task, {
    submissionStatus: 'PENDING',
    submittedContent: content,
    submittedImageUrls: imageUrls,
  })
  tasksOf(scope).pending.set(taskId, Date.now())
}
