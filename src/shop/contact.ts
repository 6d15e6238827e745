import { copyText } from '@/platform/clipboard'
import { toast } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'

/** Copies something and says so; a phone that refuses says nothing. */
export async function copyAndTell(text: string, done: string) {
  if (await copyText(text)) toast(done)
}

/** Copies the number of the customer service. */
export const contact = () => copyAndTell(globalData.kefu, '联系方式已复制')
