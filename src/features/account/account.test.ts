import { expect, test } from 'vitest'
import { emailSuggestions, isEmail, isPhoneNumber, readPhone } from './account'

test.each([
  ['+86 138 0013 8000', '+86', '13800138000'],
  ['0086-13800138000', '+86', '13800138000'],
  ['8613800138000', '+86', '13800138000'],
  ['86 138 0013 800', undefined, '861380013800'],
  ['+852 5123 4567', '+852', '51234567'],
  ['+49 170 1234567', undefined, '491701234567'],
  ['138-0013-80001', undefined, '13800138000'],
  ['00', undefined, '00'],
])('%j is read as %s %s', (text, areaCode, number) => {
  const codes = ['+86', '+852'].map(key => ({ name: '', key }))
  expect(readPhone(text, codes)).toEqual({ areaCode, number })
})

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
