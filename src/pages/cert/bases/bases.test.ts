/*
 * Checks the rules for base applications on plain values: the first fault a form is told, the line
 * for the list, the issuer's article and the filter for pictures. The form cases begin with every
 * field of a kind filled in and then replace single answers. Nothing is shared between the tests
 * except the constants at the top.
 */
import { expect, test } from 'vitest'
import { uploadedPictures } from '../coachKinds'
import { baseFault, fields, MEMBER_CERTIFICATES, remarkOf } from './fields'
import { issuerArticle } from './issuerArticle'

const number = '11010519491231002X'
/**
 * The sign 一 passes as filled in but is no valid identity or phone number, so a faultless case
 * must replace those answers; `more` comes last and therefore wins.
 */
const filled = (person: 'individual' | 'enterprise', more: Record<string, string> = {}) => ({
  ...Object.fromEntries(fields[person].map(({ key }) => [key, '一'])),
  ...more,
})

test('a form is told its first fault', () => {
  const person = { 身份证号: number, 微信号: 'a_1', 手机号: '13800138001' }
  const company = { 法定代表人身份证号: number, 代理人身份证号: number }
  const contact = { 代理人手机号: '13800138001', 代理人微信号: 'a_1' }
  // The last two cases leave the agent's phone invalid as well; they get their message because the
  // check they aim at stands earlier in the list.
  const cases: ['individual' | 'enterprise', Record<string, string>, string][] = [
    ['individual', person, ''],
    ['individual', { ...person, 介绍人: ' ' }, '请填写完整'],
    ['individual', { ...person, 微信号: '小满' }, '微信号，不是微信名'],
    ['individual', { ...person, 手机号: '23800138001' }, '手机号码错误'],
    ['individual', { ...person, 活动图片: '' }, '请上传活动现场图片'],
    ['enterprise', { ...company, ...contact }, ''],
    ['enterprise', { ...company, ...contact, 电子印章: '' }, '请填写完整'],
    ['enterprise', { ...company, [MEMBER_CERTIFICATES]: '' }, '请上传团队成员的vuva和健步教练证书'],
    ['enterprise', { ...company, 代理人身份证号: '1' }, '代理人身份证号错误'],
  ]
  for (const [kind, answers, told] of cases) {
    expect([answers, baseFault(kind, filled(kind, answers))]).toEqual([answers, told])
  }
  expect(remarkOf('individual', { 姓名: '甲,乙', 基地名称: '小院' })).toBe('个人,甲，乙,小院')
})

test('a verified base may issue for a year, and shows nobody an identity number', () => {
  const answers = { 姓名: '林&满', 身份证号: number, 基地名称: '小院' }
  // Month 1 is February. 2029 has no 29 February, so the end rolls over to 1 March, and its year
  // gives the number: CB, 2029, 17.
  const leapDay = new Date(2028, 1, 29)
  const known = { descript: 'Dulo教练，vuva' }
  const article = issuerArticle('individual', answers, 17, leapDay, known, '晨光')
  expect(JSON.parse(article.extJsonStr)).toEqual({
    certInfo: {
      startDate: '2028-02-29',
      endDate: '2029-03-01',
      name: '林＆满（1101************02X）',
      certName: '小院',
      certNo: 'CB202917',
    },
  })
  expect([article.title, article.descript.startsWith('Dulo教练，vuva，')]).toEqual(['晨光', true])
  const company = issuerArticle('enterprise', { 企业名称: '甲公司' }, 1, leapDay, known, '晨光')
  expect([company.title, company.descript.includes('Dulo')]).toEqual(['甲公司', false])
})

test('a reviewer sees only pictures that were uploaded', () => {
  const sent = '/files/a.png，https://elsewhere.example/b.png'
  expect(uploadedPictures(sent)).toEqual(['/files/a.png'])
})
