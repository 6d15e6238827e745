/*
 * Reads the user's balance and, for the chosen tab, one list of income, spending or withdrawals,
 * turned into the rows of the purse log. The list looks up the chosen tab at each read, so a new
 * index has to be set before the list restarts. Balance and list are separate answers, loaded at
 * the same time.
 */
import { ref } from 'vue'
import { answered, dataOf, isNone, rowsOf } from '@/backend/answers'
import {
  cashLogsV2,
  userAmount,
  withDrawLogs,
  type CashLog,
  type Withdrawal,
} from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import type { PurseEntry } from './PurseLog.vue'

/** Tips of these sums reach their author as rewards for goods. */
const tips = new Set([1, 5, 10])

const cashRow = ({ typeStr, remark, dateAdd, amount, behavior }: CashLog): PurseEntry => {
  // Decides both sign and colour: an income of 20 reads "+ 20" in red, a spending of 20 "- 20" in
  // green.
  const isIncome = behavior === 0
  // All three conditions must hold: a 商品邀请奖励 income of 5 is titled 打赏, one of 6 keeps its own
  // title.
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
/**
 * Withdrawals carry no sign, and their status serves as the title.
 */
const withdrawalRow = ({ statusStr, dateAdd, money }: Withdrawal): PurseEntry => ({
  title: statusStr,
  dateAdd,
  amount: String(money),
  tone: 'red',
})

/** The back end's kinds of entries; together the two lists are all that moves the balance. */
const income = { behavior: 0, types: '6,7,120', page: 1, pageSize: 500 } as const
const spending = { behavior: 1, types: '2,4,5,110', page: 1, pageSize: 10000 } as const

/**
 * Entries of zero are dropped before they become rows, so a list of nothing else comes out empty.
 */
const cashRows = async (form: typeof income | typeof spending) =>
  (await rowsOf(cashLogsV2({ token: store.token, ...form })))
    .filter(({ amount }) => amount !== 0)
    .map(cashRow)

export const walletTabs = [
  { name: '收入明细', empty: '暂无资金收入~', read: () => cashRows(income) },
  { name: '支出明细', empty: '暂无资金支出~', read: () => cashRows(spending) },
  {
    name: '提现记录',
    empty: '暂无提现记录~',
    read: async () =>
      (await dataOf(withDrawLogs({ token: store.token, page: 1, pageSize: 50 }), [])).map(
        withdrawalRow,
      ),
  },
]

/** The person's money: what there is, and every yuan that came or went. */
export function useWallet() {
  const activeIndex = ref(0)
  const account = useAnswer(async () => {
    // Requested once and used twice: the toast looks at the answer, then the same answer goes on
    // as a resolved promise.
    const answer = await answered(userAmount(store.token))
    if (isNone(answer)) toast('当前账号存在异常')
    return dataOf(Promise.resolve(answer))
  })
  // The index must be one of the tabs; there is no fallback for another.
  const list = useAnswer(() => walletTabs[activeIndex.value]!.read())

  function select(index: number) {
    activeIndex.value = index
    return list.restart()
  }

  return {
    account: account.value,
    activeIndex,
    rows: list.value,
    problem: list.problem,
    select,
    load: () => Promise.all([account.load(), list.load()]),
    refresh: () => Promise.all([account.load(), list.refresh()]),
  }
}
