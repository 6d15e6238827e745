import { onBeforeUnmount, ref } from 'vue'
import { usePaidAnswer } from '@/ai/paidAnswer'
import { saveArticle } from '@/backend/admin'
import { answered, isNone, isOk, NO_ANSWER, rowsOf, showRefusal } from '@/backend/answers'
import { tenantArticle, tenantArticles } from '@/backend/tenants'
import { useAnswer } from '@/backend/useAnswer'
import { toast } from '@/platform/dialogs'
import { adminSession } from '@/session/adminSession'
import { globalData } from '@/settings/globalData'
import { libraryTenant } from '@/settings/settings'
import { taggingStart } from '@/settings/tools'

const PAUSE = 5000
const BUSY = 15_000
const instruction =
  "。对上述内容，你从以下几个标签中选择一个或多个比较符合的标签。(时间管理、财务管理、职业规划、社会观察、经济压力、情绪管理、个人成长、人际关系、生活琐事、孩子教育、健康、时代、心理、修行、家庭、创业、创新、卓越、沟通、企业管理、兴趣、青春期）。只返回所选标签的名字就可以了，不要写'从上述内容中，我选择以下几个标签'这样的话"

const plain = (html: string) =>
  html
    .replace(/\s/g, '')
    .replace(/<[^>]+>/g, '')
    .replace(/↵|&nbsp;/g, '')

/** Lets the AI give each chapter of the library its tags, one after the other, until the page closes. */
export function useTagging() {
  const at = ref(-1)
  const isRunning = ref(false)
  const { ask } = usePaidAnswer()
  const page = { isOpen: true }
  onBeforeUnmount(() => (page.isOpen = false))

  let xtoken = ''
  const {
    value: chapters,
    problem,
    load,
  } = useAnswer(async () => {
    xtoken = (await adminSession('articles')).xtoken
    const query = { page: 1, categoryId: globalData.kaiweiCate, dateAddEnd: '2024-07-08' }
    return rowsOf(tenantArticles(libraryTenant, { ...query, pageSize: 3000 }))
  })

  /** False when the run ends here; whoever ended it has said why. */
  async function tag(id: number): Promise<boolean> {
    const chapter = await answered(tenantArticle(libraryTenant, id))
    if (isNone(chapter)) return true // deleted since the list was read
    if (!isOk(chapter)) return showRefusal(chapter)
    const messages = plain(chapter.data.info.content) + instruction
    const { ending, text, isBroken } = await ask({ messages, busyTime: BUSY, isPatient: true })
    if (isBroken || ending === 'unasked' || ending === 'stopped') return false
    const tags = text.trim()
    // What the chapter had is better than nothing, or than half a word.
    if (ending !== 'done' || !tags) return true
    const saved = await answered(saveArticle(xtoken, { id, tags }))
    if (!isOk(saved)) showRefusal(saved)
    return saved.code !== NO_ANSWER
  }

  async function addLabel() {
    if (isRunning.value || !chapters.value) return
    isRunning.value = true
    const count = chapters.value.length
    // A run that was stopped goes on where it was.
    if (at.value < 0 || at.value >= count) at.value = taggingStart < count ? taggingStart : 0
    while (page.isOpen && at.value < count && (await tag(chapters.value![at.value]!.id))) {
      at.value += 1
      if (at.value < count) await new Promise((done) => setTimeout(done, PAUSE))
    }
    isRunning.value = false
    if (at.value === count) toast('全部打好标签了')
  }

  return { chapters, problem, at, isRunning, load, addLabel }
}
