import type { ApiResponse } from '@/backend/answers'
import { keptCall } from '@/backend/keptCall'
import { http } from '@/platform/http'
import { WORKFLOW_BASE_URL } from '@/settings/settings'
import { store } from '@/session/store'

/** What somebody took back from a talk is forgotten by the assistants of the app's own back end, too. */
export const forgetWords = keptCall<string>('forgetWords', async (conversation_id, words) => {
  const headers = { Authorization: `Bearer ${store.token}` }
  const json = { conversation_id, words }
  const { data } = await http(`${WORKFLOW_BASE_URL}/v1/chat-messages/forget`, { headers, json })
  return data as ApiResponse
})
