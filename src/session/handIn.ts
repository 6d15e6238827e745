import { yuyueJoin } from '@/backend/operations'
import { sendOnce } from './sendOnce'
import { store } from './store'

/** Hands something in to whoever decides on it: there once, however often it is sent. */
export const handIn = (
  form: Pick<Parameters<typeof yuyueJoin>[0], 'yuyueId' | 'extJsonStr' | 'remark'>,
) =>
  sendOnce('entry', form, (once) => yuyueJoin({ ...form, token: store.token || undefined, once }))
