import { expect, test } from 'vitest'
import { isHtml, readAnnouncement } from './notice'

const layout = 'announcement-detail'
const sections = [
  { title: ' 新 ', items: [{ title: '甲', description: '乙' }, { description: '丙' }, {}, null] },
  'x',
]
const bodyBlocks = [null, { type: 'image' }, { type: 'video', url: 'v' }, { type: 'image', url: ' a.png ' }]

test.each([
  [` ${JSON.stringify({ layout, body: '正文', intro: '引' })}`, [{ type: 'text', text: '正文' }]],
  [{ layout, intro: '引', sections }, [{ type: 'text', text: '引\n新\n甲：乙\n丙' }]],
  [{ layout, bodyBlocks }, [{ type: 'image', url: 'a.png', caption: '' }]],
  [{ layout, bodyBlocks: [], body: '正文' }, []],
  ['{"layout":"other"}', undefined],
  ['{broken', undefined],
])('the body blocks of %j', (detailContent, blocks) => {
  expect(readAnnouncement({ type: 2, detailContent })?.bodyBlocks).toEqual(blocks)
})

test.each([
  [{ type: 2 }, true],
  [{ type: 1, sourceType: 'notice' }, true],
  [{ type: 1, noticeId: 0 }, true],
  [{ type: 1, sourceType: 'murmur_comment' }, false],
  [{ type: 1, sourceType: 'a type that came later', noticeId: null }, false],
])('the body of %j may be a layout or markup: %s', (message, allowed) => {
  expect(!!readAnnouncement({ ...message, detailContent: JSON.stringify({ layout }) })).toBe(allowed)
  expect(isHtml({ ...message, detailContent: '<a href="https://example.com">领奖</a>' })).toBe(allowed)
})
