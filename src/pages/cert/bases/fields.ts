/*
 * Holds what the two kinds of base are asked, how their answers are checked and which of them a
 * reviewer is shown. The stored key ties it together: `fields`, `checks` and `rows` name the same
 * answers by it, and `issuerArticle` and `grantBase` read some of them by name too. A key changed
 * in one place must therefore change in all of them. `baseFault` looks for gaps first and for
 * wrong content second, while `remarkOf` condenses the answers to one line.
 */
import { isMobile, isWechatId, type Answers, type Person } from '../applicant'
import { isCardID } from '@/text/idCard'

export interface Field {
  /** Under which the answer is stored. */
  key: string
  /**
   * What the applicant reads; it may differ from the key, as 企业组织机构代码 does for 营业执照号码.
   */
  label: string
  placeholder?: string
  /** How many pictures are asked for; a text without it. */
  pictures?: number
  /**
   * No check follows from this mark: 介绍人联系方式 has it, yet `baseFault` only wants that answer not to
   * be blank.
   */
  isNumber?: true
  /** Offers help with finding the answer. */
  hasHelp?: true
}

/**
 * Serves as the stored key in `fields`, `checks` and `rows`, so answers saved under another text
 * would no longer be found.
 */
export const MEMBER_CERTIFICATES = '成员证书'

/** What each kind of base is asked, in the order shown. */
export const fields: Record<Person, Field[]> = {
  enterprise: [
    { key: '基地名称', label: '基地名称', placeholder: '基地名称/组织名称' },
    { key: '企业名称', label: '企业名称', placeholder: '企业名称/组织名称' },
    { key: '营业执照号码', label: '企业组织机构代码', placeholder: '企业营业执照号码' },
    { key: '企业地址', label: '企业地址', placeholder: '企业地址' },
    { key: '经纬度', label: '企业所在地经纬度', placeholder: '经度纬度用逗号间隔', hasHelp: true },
    { key: '营业执照照片', label: '上传营业执照复印件', pictures: 1 },
    {
      key: '电子印章',
      label: '上传企业电子印章（要求是背景透明的png格式）',
      pictures: 1,
    },
    { key: MEMBER_CERTIFICATES, label: '上传成员的【vuva】和【健步教练】证书', pictures: 3 },
    { key: '法定代表人', label: '法定代表人姓名', placeholder: '企业法定代表人姓名' },
    {
      key: '法定代表人身份证号',
      label: '法定代表人身份证号码',
      placeholder: '企业法定代表人身份证号码',
    },
    { key: '代理人姓名', label: '代理人姓名', placeholder: '执行申请人的姓名' },
    { key: '代理人身份证号', label: '代理人身份证号码', placeholder: '执行申请人的身份证号码' },
    { key: '代理人微信号', label: '代理人微信号', placeholder: '微信号，不是微信名' },
    {
      key: '代理人手机号',
      label: '代理人联系电话',
      placeholder: '执行申请人的联系电话',
      isNumber: true,
    },
    {
      key: '活动图片',
      label: '上传三次活动图片（至少要开展过三次线上或线下活动）',
      pictures: 3,
    },
  ],
  individual: [
    { key: '基地名称', label: '基地名称', placeholder: '基地名称' },
    { key: '姓名', label: '申请人姓名', placeholder: '申请人姓名' },
    { key: '身份证号', label: '申请人身份证号码', placeholder: '身份证号码' },
    { key: '地址', label: '所在地（具体到县区)', placeholder: '具体到县区' },
    { key: '经纬度', label: '所在地经纬度', placeholder: '经度纬度用逗号间隔', hasHelp: true },
    { key: '微信号', label: '微信号', placeholder: '微信号，不是微信名' },
    { key: '手机号', label: '联系电话', placeholder: '联系电话', isNumber: true },
    { key: '介绍人', label: '介绍人', placeholder: '介绍人' },
    {
      key: '介绍人联系方式',
      label: '介绍人联系方式',
      placeholder: '介绍人联系方式',
      isNumber: true,
    },
    { key: '活动图片', label: '上传活动照片', pictures: 3 },
  ],
}

type Check = [key: string, isRight: (text: string) => boolean, told: string]

/**
 * The order counts, because only the first failing check is told. `Boolean` refuses just the empty
 * text, so one picture is enough to pass where `fields` has room for three. Fields that ask for a
 * single picture need no entry here, since the test for gaps covers them.
 */
const checks: Record<Person, Check[]> = {
  enterprise: [
    [MEMBER_CERTIFICATES, Boolean, '请上传团队成员的vuva和健步教练证书'],
    ['活动图片', Boolean, '请上传活动现场图片'],
    ['法定代表人身份证号', isCardID, '法定代表人身份证号错误'],
    ['代理人身份证号', isCardID, '代理人身份证号错误'],
    ['代理人手机号', isMobile, '手机号码错误'],
    ['代理人微信号', isWechatId, '微信号，不是微信名'],
  ],
  individual: [
    ['身份证号', isCardID, '身份证号错误'],
    ['微信号', isWechatId, '微信号，不是微信名'],
    ['手机号', isMobile, '手机号码错误'],
    ['活动图片', Boolean, '请上传活动现场图片'],
  ],
}

/** The first fault of a filled form as its applicant is told it, or "". */
export function baseFault(person: Person, answers: Answers): string {
  // Lists of several pictures have words of their own.
  const isEmpty = ({ key, pictures = 1 }: Field) => pictures === 1 && !answers[key]?.trim()
  // Texts have no `pictures` and count as 1 by default, so they are tested together with single
  // pictures; spaces alone are a gap.
  if (fields[person].some(isEmpty)) return '请填写完整'
  // An answer that is missing altogether is checked as "", which lets `Boolean` and the other
  // checks take it as text.
  return checks[person].find(([key, isRight]) => !isRight(answers[key] ?? ''))?.[2] ?? ''
}

/** A line for the list of applications: kind, name and base; commas part them. */
export function remarkOf(person: Person, answers: Answers): string {
  const parts =
    person === 'enterprise'
      ? ['企业', answers.企业名称, answers.基地名称]
      : ['个人', answers.姓名, answers.基地名称]
  // Commas inside an answer become full-width, so the line always has three parts: 甲,乙 stays one
  // name. A missing name leaves its place empty, as in "个人,,小院".
  return parts.map((part = '') => part.replaceAll(',', '，')).join()
}

/**
 * The key must be one from `fields`; the title is free, as 机构代码 shows the answer stored under
 * 营业执照号码. A picture row holds a list of addresses instead of words.
 */
type Row = [title: string, key: string, isPicture?: true]

/** What reviewers see of an application. */
export const rows: Record<Person, Row[]> = {
  individual: [
    ['小院名称', '基地名称'],
    ['小院地址', '地址'],
    ['申请用途', '介绍人'],
    ['申请人名字', '姓名'],
    ['申请人身份证号', '身份证号'],
    ['申请人微信号', '微信号'],
    ['申请人手机号', '手机号'],
    ['证件照片', '活动图片', true],
  ],
  enterprise: [
    ['基地名称', '基地名称'],
    ['企业名称', '企业名称'],
    ['机构代码', '营业执照号码'],
    ['营业执照', '营业执照照片', true],
    ['电子印章', '电子印章', true],
    ['成员证书', MEMBER_CERTIFICATES, true],
    ['企业地址', '企业地址'],
    ['所在地经纬度', '经纬度'],
    ['法定代表人', '法定代表人'],
    ['法定代表人身份证号', '法定代表人身份证号'],
    ['申请人', '代理人姓名'],
    ['申请人身份证号', '代理人身份证号'],
    ['申请人微信号', '代理人微信号'],
    ['申请人手机号', '代理人手机号'],
    ['活动图片', '活动图片', true],
  ],
}
