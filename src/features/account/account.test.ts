import { expect, test } from 'vitest'
import { emailSuggestions, isEmail, isPhoneNumber } from './account'

test.each([
  ['13800138000', true],
  ['51234567', false],
  ['1380013800a', false],
  ['138001380000', false],
])('%j is a phone number: %s', (text, valid) => expect(isPhoneNumber(text)).toBe(valid))

test.each([
  ['yue.jian+doll@home-1.example.cn', true],
  [' a@b.cn', false],
  ['a@b', false],
  ['a b@c.cn', false],
])('%j is an e-mail address: %s', (text, valid) => expect(isEmail(text)).toBe(valid))

test.each([
  ['yue', []],
  ['@qq', []],
  ['yue@', ['qq.com', '163.com', '126.com', 'gmail.com', 'outlook.com']],
  ['yue@1', ['163.com', '126.com', '139.com', '189.cn']],
  ['yue@.NE', ['yeah.net']],
  ['yue@qq.com', []],
  ['yue@qq.com@', []],
  ['yue@nowhere', []],
])('%j may end in %j', (typed, domains) => expect(emailSuggestions(typed)).toEqual(domains))
