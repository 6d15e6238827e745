import { confirmed } from '@/platform/dialogs'
import { relaunch } from '@/platform/pages'

/** Says that the work has begun, and shows it in its list. */
export async function tellSubmitted(curr: number) {
  await confirmed({ title: '提示', content: '已提交', showCancel: false })
  relaunch('pages/digital/index', { curr })
}
