/*
 * Checks that a stored line of several ways of thinking becomes a starting point, and that
 * documentForm turns this into the record of a new document. Both tests use the same article; the
 * second leaves out its steps.
 */
import { expect, test } from 'vitest'
import type { Article } from '@/backend/operations'
import { documentForm } from './createDocument'
import { lineAsStart } from './startingPoint'

const info = { id: 1234567, title: '早起路线', content: ' ' } as Article & { content: string }
const origin = {
  info: { id: 202767, name: '思考流水线', type: 'tuopu', remark: '0,3277fa,流水线' },
  extJson: { data: "{'switch':[{'switchText':'旧'}],'collabtype':1}" },
}
/**
 * These steps replace the `switch` inside the mode's own template, so 新 has to win over 旧.
 */
const extJson = {
  modeData: JSON.stringify(origin),
  modeDataTuopu: JSON.stringify([{ switchText: '新' }]),
}

test('a line of ways of thinking starts documents of its own steps, listed under it', () => {
  const { mode, madeOf, keywords, cateId } = lineAsStart({ info, extJson })!
  const { readers, record } = documentForm({ mode, line: madeOf, keywords, parentId: cateId })
  expect(readers).toBe('author')
  expect(record).toMatchObject({
    title: '新的早起路线',
    audio: 'tuopu,1234567,0,0',
    keywords: 'AssemblyLine-1234567',
  })
  // The record nests JSON as text within JSON, so each layer is parsed by itself: postJsonString,
  // modeData, then extJson.data.
  const { modeData } = JSON.parse(record.postJsonString!) as { modeData: string }
  const stored = JSON.parse(modeData) as typeof origin
  expect(stored.info.id).toBe(202767)
  // Only `switch` is overwritten; collabtype comes through from the single-quoted template.
  expect(JSON.parse(stored.extJson.data)).toEqual({ switch: [{ switchText: '新' }], collabtype: 1 })
})

test('an article without steps starts nothing', () => {
  expect(lineAsStart({ info, extJson: { modeData: extJson.modeData } })).toBeUndefined()
})
