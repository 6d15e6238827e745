/*
 * Checks the words missingText gives for incomplete forms, by laying changes over a base form that
 * passes.
 */
import { expect, test } from 'vitest'
import { missingText } from './missing'

const own = {
  orderType: 0,
  type: 0,
  reason: '质量问题',
  isKnownReason: true,
  remark: '',
  pictures: 0,
  skuId: undefined,
  goodsBackType: undefined,
}

// With orderType 3, a skuId of 7 passes the goods check but still lacks goodsBackType, hence the
// general words.
test.each([
  [{}, ''],
  [{ reason: '' }, '表单请填写完整'],
  [{ orderType: 3 }, '请选择售后商品'],
  [{ orderType: 3, skuId: 7 }, '表单请填写完整'],
  [{ orderType: 3, skuId: 7, goodsBackType: 4 }, ''],
  [{ orderType: 5, isKnownReason: false }, '请选择售后原因'],
  [{ orderType: 5 }, '备注信息不能为空'],
  [{ orderType: 5, remark: '坏了' }, '请拍照并上传照片'],
  [{ orderType: 5, remark: '坏了', pictures: 1 }, ''],
])('%o lacks "%s"', (change, text) => {
  expect(missingText({ ...own, ...change })).toBe(text)
})
