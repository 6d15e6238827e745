import { beforeEach, expect, test, vi } from 'vitest'
import { updateJsonRecord, updateUserExt } from './userData'

/** A user's data on a back end that takes its time. */
const server = vi.hoisted(() => ({
  ext: {} as Record<string, unknown>,
  records: [] as { id: number; type: string; content: unknown }[],
  refusal: 0,
  writes: [] as string[],
}))

vi.mock('@/platform/http', () => ({
  async http(url: string, { form }: { form: Record<string, string> }) {
    await new Promise((resolve) => setTimeout(resolve, 1))
    const data = (): unknown => {
      if (url.endsWith('/user/detail'))
        return { base: { province: '浙江' }, ext: { ...server.ext } }
      if (url.endsWith('/json/list')) {
        const result = server.records.filter(({ type }) => type === form.type)
        return result.length ? { result: structuredClone(result) } : undefined
      }
      server.writes.push(form.province ?? form.type!)
      if (url.endsWith('/user/modify'))
        server.ext = JSON.parse(form.extJsonStr!) as typeof server.ext
      else {
        const record = server.records.find(({ id }) => id === Number(form.id))
        const content = JSON.parse(form.content!) as unknown
        if (record) record.content = content
        else server.records.push({ id: server.records.length + 1, type: form.type!, content })
      }
      return null
    }
    if (server.refusal) return { data: { code: server.refusal, msg: '出错了', data: null } }
    const answer = data()
    return { data: { code: answer === undefined ? 700 : 0, msg: '', data: answer } }
  },
}))
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

beforeEach(() => {
  Object.assign(server, { ext: { wentags: [1] }, records: [], refusal: 0, writes: [] })
})

test('changes made at the same time all survive, and the province with them', async () => {
  await Promise.all(
    ['a', 'b', 'c'].map((key) =>
      updateUserExt((ext) => {
        ext[key] = key
      }),
    ),
  )
  expect(server.ext).toEqual({ wentags: [1], a: 'a', b: 'b', c: 'c' })
  expect(server.writes).toEqual(['浙江', '浙江', '浙江'])
})

test('nothing is written after a read that was refused, and the next change works', async () => {
  server.refusal = 500
  const refused = await updateUserExt((ext) => {
    ext.a = 1
  })
  const refusedList = await updateJsonRecord('myTools', () => [1])
  expect([refused.code, refusedList.code, server.writes.length]).toEqual([500, 500, 0])
  server.refusal = 0
  await updateUserExt((ext) => {
    ext.b = 1
  })
  expect(server.ext).toEqual({ wentags: [1], b: 1 })
})

test('a list of the user is one record, however many add to it at once', async () => {
  const add = (item: string) =>
    updateJsonRecord<string[]>('myTools', (list = []) => [...list, item])
  await Promise.all([add('a'), add('b'), add('c')])
  expect(server.records).toEqual([{ id: 1, type: 'myTools', content: ['a', 'b', 'c'] }])
})
