import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { grantMembership } from '../../service/payment/membership'
import { findTask, tasksOf } from '../../service/payment/tasks'
import { button, expectToast, openApp, pickFromAlbum, requestsTo } from '../support'

const route = '/pages/wa/tasks/index'
const submission = 'POST /wa/tasks/{taskId}/submission'
const buffer = readFileSync('public/static/wa/tile.png')

async function addScreenshots(page: Page, count: number) {
  await button(page, '添加截图').click()
  await pickFromAlbum(
    page,
    Array.from({ length: count }, (_, n) => ({ name: `${n}.png`, mimeType: 'image/png', buffer })),
  )
}

async function submit(page: Page) {
  await button(page, '提交审核').click()
  await page.getByRole('dialog', { name: '确认提交任务？' }).getByRole('button', { name: '提交审核' }).click()
}

test("a member's check-in is doubled; a refused one shows why", async () => {
  const { page, service } = await openApp({
    route,
    prepare: async (_, service) => grantMembership(service, 1),
  })
  await page.getByText('会员 2 倍').waitFor()
  service.next('POST /wa/checkin', { code: 500, msg: '服务忙' })
  await expectToast(page, '服务忙', () => button(page, '签到').click())
  await expectToast(page, '领取 40 瓦片', () => button(page, '签到').click())
  await page.getByText('今日已领取 +40').waitFor()
})

test('proof survives a failed upload and a refusal, and its approval pays the reward', async () => {
  const { page, service } = await openApp({ route })
  const card = page.getByRole('article', { name: '晒一晒你的娃' })
  await card.getByRole('button', { name: '去完成' }).click()
  await page.getByRole('textbox').fill('  ')
  await button(page, '提交审核').click()
  await page.getByText('请填写完成说明').waitFor()
  await button(page, '确认').click()

  await page.getByRole('textbox').fill(' 笔记已经发出去了 ')
  await button(page, '关闭').click()
  await page
    .getByRole('article', { name: '分享今天最喜欢的一句话' })
    .getByRole('button', { name: '去完成' })
    .click()
  expect(await page.getByRole('textbox').inputValue()).toBe('')
  await button(page, '关闭').click()
  await page.reload()
  await card.getByRole('button', { name: '去完成' }).click()
  service.next('POST /wa/tasks/file', { data: 'photos/cake.svg' })
  service.next('POST /wa/tasks/file', { code: 500, msg: '图片太大' })
  await expectToast(page, '图片太大', () => addScreenshots(page, 3))
  await page.getByText('1/3').waitFor()
  expect(requestsTo(service, 'POST /wa/tasks/file')).toHaveLength(2)

  service.next(submission, { code: 500, msg: '稍后再试' })
  await submit(page)
  await page.getByText('稍后再试').waitFor()
  await button(page, '确认').click()
  await submit(page)
  await page.getByText('已提交，等待审核').waitFor()
  await button(page, '确认').click()
  await card.getByRole('button', { name: '审核中' }).waitFor()
  expect(requestsTo(service, submission)[1].body).toEqual({
    content: '笔记已经发出去了',
    imageUrls: ['photos/cake.svg'],
  })

  tasksOf(service).pending.set('1', 1) // submitted long ago
  await button(page, '已完成').click()
  await page.getByText('共完成 2 次').waitFor()
  await page.goBack()
  await card.getByRole('button', { name: '已领取' }).waitFor()
})

test('a rejected task starts from its last proof, and new proof outlives its sheet', async () => {
  const { page, service } = await openApp({ route: '/pages/wa/tasks/detail?id=3' })
  await page.getByText('驳回原因：截图里看不到剧本的名字').waitFor()
  await button(page, '重新提交').click()
  expect(await page.getByRole('textbox').inputValue()).toContain('雾港夜班车')

  await addScreenshots(page, 3)
  await page.getByText('3/3').waitFor()
  await button(page, '关闭').click()
  await page.reload()
  await button(page, '重新提交').click()
  await page.getByText('3/3').waitFor()

  await submit(page)
  await button(page, '确认').click()
  await expect.poll(() => button(page, '审核中').isDisabled()).toBe(true)
  expect(findTask(service, '3').submittedImageUrls).toEqual([
    'photos/lane.svg',
    expect.any(String),
    expect.any(String),
  ])
})
