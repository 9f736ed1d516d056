import { expect, test } from 'vitest'
import {
  channelOf,
  formatGoodsPrice,
  galleryOf,
  goodsChannelBrand,
  otherPrices,
  primaryChannel,
} from './records'

test.each([
  [{ coverUrl: 'a', images: ['b', '', 'a', 'b'] }, ['a', 'b']],
  [{ images: ['b'] }, ['b']],
  [{}, ['']],
])('the gallery of %j is %j', (entry, expected) => {
  expect(galleryOf({ id: 1, ...entry })).toEqual(expected)
})

test.each([
  [128, '128'],
  ['99.5', '99.50'],
  [0, '0'],
  [null, '--'],
  [undefined, '--'],
  ['面议', '--'],
])('the price %j reads %j', (price, text) => {
  expect(formatGoodsPrice(price)).toBe(text)
})

test.each([
  [
    { priceMin: 59, priceMax: 89, priceLow30: 49 },
    { max: '89', low30: '49' },
  ],
  [
    { priceMin: 100, priceMax: '100.00', priceLow30: 100 },
    { max: '', low30: '' },
  ],
  [
    { priceMin: 100, priceMax: null, priceLow30: null },
    { max: '', low30: '' },
  ],
  [
    { priceMax: 89, priceLow30: 49 },
    { max: '', low30: '' },
  ],
])('%j adds the prices %j', (prices, expected) => {
  expect(otherPrices({ id: 1, ...prices })).toEqual(expected)
})

test.each([
  [{ platform: 'xhs ' }, 'XHS'],
  [{ platform: 'OTHER', platformLabel: 'TaoBao 店' }, 'TAOBAO'],
  [{ platform: 'TAOBAO', platformLabel: '淘宝与小红书' }, 'XHS'],
  [{ platform: 'QUENV', platformLabel: '站内' }, undefined],
])('the brand of %j is %s', (channel, brand) => {
  expect(goodsChannelBrand(channel)).toBe(brand)
})

test('a brand has its first channel even without a link, and the primary channel is the first with a price', () => {
  const channels = [{ platform: 'XHS' }, { platform: 'XHS', url: 'example.com', price: 0 }]
  expect(channelOf({ id: 1, channels }, 'XHS')).toBe(channels[0])
  expect(primaryChannel({ id: 1, channels })).toBe(channels[1])
})
