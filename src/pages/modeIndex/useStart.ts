/*
 * Reads a starting point from the page's query and turns it into a new document. Opening keeps the
 * query and restarts the read; the actions then work on its result without testing for it, so they
 * may run only once the start has a value. Creation comes after the checks that the action needs,
 * such as a topic or a sign-in.
 */
import { ref } from 'vue'
import { isOk } from '@/backend/answers'
import { tenantCategory } from '@/backend/tenants'
import { useAnswer } from '@/backend/useAnswer'
import { toast, whileHere } from '@/platform/dialogs'
import { buildAddress, type Query, rememberPlace } from '@/platform/pages'
import { createDocument, type NewDocument } from '@/records/createDocument'
import { studyRoute } from '@/records/launchTool'
import { tenantOfModes } from '@/records/modes'
import { openRecord, openRoute } from '@/records/openRecord'
import { writeAudio } from '@/records/audioLink'
import { readMode, readStart } from '@/records/startingPoint'
import { twoWay, twoWayKeywords, twoWayTitle } from '@/records/twoWay'
import { requireLogin } from '@/session/session'
import { setStoreValue, store } from '@/session/store'
import { modeIds } from '@/settings/catalogue'

/** From a way of thinking, or a line of several, to a new document. */
export function useStart() {
  const zhuti = ref('')
  let asked: Query = {}
  const { value: start, problem, load, restart } = useAnswer(() => readStart(asked, store.token))

  function open(query: Query) {
    asked = query
    // A query without a topic keeps the one already typed; an empty string replaces it.
    zhuti.value = query.zhuti ?? zhuti.value
    return restart()
  }

  async function startLs() {
    const { mode, madeOf, cateId, keywords } = start.value!
    const title = zhuti.value.trim()
    const { id, type } = mode.info
    if (id === modeIds.topicFirst && !title) return toast('请输入主题')
    // Who has to sign in first finds the topic again.
    const { modeId, cateId: parentId, type: form } = asked
    const here = { modeId, cateId: parentId, type: form, zhuti: title || undefined }
    if (!(await requireLogin(buildAddress('pages/modeIndex/index', here)))) return
    const document: NewDocument = { mode, line: madeOf, parentId: cateId, title, keywords }
    // Taken before the wait, so that it can be asked afterwards whether to go on and open the
    // record.
    const isHere = rememberPlace()
    // A tool maker's document is created without being opened, because it is opened below with an
    // audio link of its own.
    const made = await createDocument(document, { open: id !== modeIds.toolMaker })
    if (!made) return
    // Emptied only after success, so a failed attempt keeps the topic for another try.
    zhuti.value = ''
    if (id !== modeIds.toolMaker || !isHere()) return
    const audio = writeAudio({ kind: type, modeId: id, parentId: cateId })
    await openRecord({ id: made.id, audio }, { from: 'tool' })
  }

  async function startTwoWay() {
    const { title, madeOf } = start.value!
    // A failed read becomes undefined here and ends in the toast below instead of a rejection;
    // nothing has been created by then.
    const checkIn = await whileHere(() =>
      readMode(String(twoWay.modeId), String(twoWay.cateId)).catch(() => undefined),
    )
    if (!checkIn) return toast('网络请求失败')
    const made = await createDocument({
      mode: checkIn.mode,
      parentId: twoWay.cateId,
      title: twoWayTitle(title, new Date()),
      keywords: twoWayKeywords(madeOf!.id),
    })
    if (made) setStoreValue('favChange', true)
  }

  async function gotoAnli() {
    const { cateId, anliId } = start.value!
    // The category first yields the tenant, and the tenant is then asked for the case. A failure
    // in either step ends in the same toast.
    const answer = await whileHere(() =>
      tenantOfModes(cateId)
        .then((tenant) => tenantCategory(tenant, anliId))
        .catch(() => undefined),
    )
    if (isOk(answer)) openRoute(studyRoute(answer.data.info, cateId))
    else toast('案例暂时打不开')
  }

  return { start, problem, zhuti, open, load, startLs, startTwoWay, gotoAnli }
}
