import { computed, reactive, ref, shallowRef } from 'vue'
import { answered, isNone, isOk } from '@/backend/answers'
import {
  cashLogsV2,
  userAmount,
  withDrawLogs,
  type CashLog,
  type Withdrawal,
} from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import type { PurseEntry } from './PurseLog.vue'

/** Tips of these sums reach their author as rewards for goods. */
const tips = new Set([1, 5, 10])

const cashRow = ({ typeStr, remark, dateAdd, amount, behavior }: CashLog): PurseEntry => {
  const isIncome = behavior === 0
  const isTip = isIncome && typeStr === '商品邀请奖励' && tips.has(amount)
  const title = isTip ? '打赏' : typeStr
  return {
    title,
    remark,
    dateAdd,
    amount: `${isIncome ? '+' : '-'} ${amount}`,
    tone: isIncome ? 'red' : 'green',
  }
}
const withdrawalRow = ({ statusStr, dateAdd, money }: Withdrawal): PurseEntry => ({
  title: statusStr,
  dateAdd,
  amount: String(money),
  tone: 'red',
})

/** The back end's kinds of entries; together the two lists are all that moves the balance. */
const income = { behavior: 0, types: '6,7,120', page: 1, pageSize: 500 } as const
const spending = { behavior: 1, types: '2,4,5,110', page: 1, pageSize: 10000 } as const

const cashRows = async (form: typeof income | typeof spending) => {
  const answer = await answered(cashLogsV2({ token: store.token, ...form }))
  if (isNone(answer)) return []
  return isOk(answer)
    ? answer.data.result.filter(({ amount }) => amount !== 0).map(cashRow)
    : undefined
}

export const walletTabs = [
  { name: '收入明细', empty: '暂无资金收入~', read: () => cashRows(income) },
  { name: '支出明细', empty: '暂无资金支出~', read: () => cashRows(spending) },
  {
    name: '提现记录',
    empty: '暂无提现记录~',
    async read() {
      const answer = await answered(withDrawLogs({ token: store.token, page: 1, pageSize: 50 }))
      if (isNone(answer)) return []
      return isOk(answer) ? answer.data.map(withdrawalRow) : undefined
    },
  },
]

/** The person's money: what there is, and every yuan that came or went. */
export function useWallet() {
  const account = reactive({ balance: 0, freeze: 0, totleConsumed: 0 })
  const activeIndex = ref(0)
  const lists = shallowRef<(PurseEntry[] | undefined)[]>([])
  const isLoading = ref(true)

  async function readAccount() {
    const answer = await answered(userAmount(store.token))
    if (isOk(answer)) Object.assign(account, answer.data)
    else if (isNone(answer)) toast('当前账号存在异常')
  }

  /** Each tab keeps its own rows, so an answer that comes late changes no other. */
  async function select(index = activeIndex.value) {
    activeIndex.value = index
    isLoading.value = true
    const rows = await walletTabs[index]!.read()
    if (rows) lists.value = Object.assign([...lists.value], { [index]: rows })
    if (index === activeIndex.value) isLoading.value = false
  }

  return {
    account,
    activeIndex,
    /** Undefined until they were read. */
    rows: computed(() => lists.value[activeIndex.value]),
    isLoading,
    select,
    load: () => Promise.all([readAccount(), select()]),
  }
}
