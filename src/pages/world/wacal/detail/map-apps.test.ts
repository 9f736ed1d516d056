import { expect, test } from 'vitest'
import { buildMapAppOptions, hasCoordinates } from './map-apps'

const show = { title: 'A&B', address: 'x;y', latitude: 0, longitude: '121.5' }
const marker = 'viewMap?sourceApplication=Quenvale&poiname=A%26B&lat=0&lon=121.5&dev=0'
const route = 'amapuri://route/plan/?sourceApplication=Quenvale&dlat=0&dlon=121.5&dname=A%26B&dev=0&t=0'
const everywhere = [
  ['qqmap://map/marker?marker=coord:0,121.5;title:A%26B;addr:x%3By&referer=Quenvale'],
  ['baidumap://map/marker?location=0,121.5&title=A%26B&content=x%3By&coord_type=gcj02&src=Quenvale'],
]

test.each([
  ['android', [[`androidamap://${marker}`, route], ...everywhere]],
  ['harmony', [[route], ...everywhere]],
  ['ios', [[`iosamap://${marker}`], ...everywhere, ['http://maps.apple.com/?ll=0,121.5&q=A%26B']]],
])('the map links on %s', (osName, urls) => {
  expect(buildMapAppOptions(show, osName).map(option => option.urls)).toEqual(urls)
})

test('a latitude of 0 is a place, a missing one is not', () => {
  expect([0, null, '', undefined].map(latitude => hasCoordinates({ latitude, longitude: 1 }))).toEqual([
    true,
    false,
    false,
    false,
  ])
})
