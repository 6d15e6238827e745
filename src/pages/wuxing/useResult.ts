/*
 * Loads a test's result, makes sure that a signed-in owner has a record of it, and opens that
 * record on request. `load` comes first: it sets the test id and starts the search for the record
 * without waiting for it. `train` then waits for that same promise, and `readCase` fetches the
 * story when asked.
 */
import { ref, shallowRef } from 'vue'
import { answered, isNone, isOk } from '@/backend/answers'
import { cmsArticlesV3, type Id } from '@/backend/operations'
import { tongji } from '@/backend/utility'
import { toast, whileHere } from '@/platform/dialogs'
import { writeAudio } from '@/records/audioLink'
import { emptyAddress } from '@/records/createDocument'
import { documentRoute } from '@/records/documentKinds'
import { addDocument } from '@/records/newDocument'
import { openRoute } from '@/records/openRecord'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { caseKey, type WuxingResult } from './result'
import { casePcDetail, wuxingTestResult } from './service'

const KIND = 'liushui'
const modeId = modeIds.fiveElements
const parentId = categoryIds.agentTools

/** A test with its reading, and the record under which its owner finds it again. */
export function useResult() {
  const result = shallowRef<WuxingResult>()
  const caseContent = ref('')
  const isFailed = ref(false)
  let testId = ''
  // Held as a promise so that `train` can join a search still under way instead of starting a
  // second one, which could add the record twice.
  let record: Promise<Id | undefined> = Promise.resolve(undefined)

  async function load(id = testId, known?: Id) {
    testId = id
    isFailed.value = false
    result.value = await wuxingTestResult(id)
    isFailed.value = !result.value
    if (!result.value) return
    if (known) record = Promise.resolve(known)
    else if (store.token) record = keepRecord(result.value)
  }

  /** Each test stands once among its owner's records. */
  async function keepRecord({ nickname, birthday }: WuxingResult): Promise<Id | undefined> {
    // The test id is written into the keywords of a new record below, and this query finds it
    // there again.
    const query = { categoryId: parentId, descript: 'wxtest', keywordsLike: testId }
    const { token, uid } = store
    const found = await answered(cmsArticlesV3({ ...query, token, uid, page: 1, pageSize: 1 }))
    if (isOk(found)) return found.data.result[0]?.id
    // Only a clear "none" leads to a new record. After any other failure one may exist already,
    // and adding another would double it.
    if (!isNone(found)) return undefined
    tongji(uid, '五行答案书', 'tool')
    const made = await addDocument('author', {
      categoryId: parentId,
      address: emptyAddress(),
      title: `${nickname}｜${birthday}`,
      descript: 'wxtest',
      audio: writeAudio({ kind: KIND, modeId, parentId }),
      keywords: `五行测试记录,${testId}`,
    })
    return made?.id
  }

  async function readCase() {
    // Text once read is not fetched again, but an empty outcome leaves the way open for another
    // try.
    if (caseContent.value || !result.value) return
    const found = await casePcDetail(caseKey(result.value))
    caseContent.value = (found && found[0]?.content) || ''
  }

  async function train() {
    if (!result.value || !(await requireLogin())) return
    // Whoever signed in meanwhile has no record yet.
    const id = await whileHere(
      async () => (await record) ?? (await (record = keepRecord(result.value!))),
    )
    // There is no id when the search failed or the record couldn't be made.
    if (id) openRoute(documentRoute({ id, kind: KIND, modeId, parentId }))
    else toast('暂时打不开，请稍后再试')
  }

  return { result, caseContent, isFailed, load, readCase, train }
}
