/*
 * Checks how readVerdict takes an answer in JSON, in a code fence or in words, and how checkCard
 * goes on when opinions are lost.
 */
import { expect, test } from 'vitest'
import { checkCard, readVerdict, type Finding } from './factCheck'

const finding: Finding = { error: '卒年不对', fix: '1037年', verdict: '需修正' }
/**
 * What isn't a list, even valid JSON, comes back whole as the fix of one finding, so that it can't
 * pass for "no errors".
 */
const odd = (fix: string) => [{ error: '解析格式异常', fix, verdict: '系统提示' }]

test.each([
  ['[]', []],
  ['无误', []],
  ['```json\n[{"error":"卒年不对","fix":"1037年","verdict":"需修正"}]\n```', [finding]],
  ['{"error":"x"}', odd('{"error":"x"}')],
  ['我不知道', odd('我不知道')],
])('the judge’s answer %s', (answer, findings) => {
  expect(readVerdict(answer)).toEqual(findings)
})

test('one lost opinion goes to the judge as such; three lost ones are no check', async () => {
  const asked: string[] = []
  const found = await checkCard('苏轼', async (model, txt) => {
    asked.push(txt)
    if (model.startsWith('kimi')) throw new Error('网络错误')
    return '无误'
  })
  expect(found).toEqual([])
  // The judge is asked last, hence at(-1); the failed model comes first of the three, hence
  // [AI-1].
  expect(asked.at(-1)).toContain('[AI-1]: [kimi-k2-250905] 请求失败: 网络错误')
  const lost = checkCard('苏轼', () => Promise.reject(new Error('还没有设置AI模型')))
  await expect(lost).rejects.toThrow('还没有设置AI模型')
})
