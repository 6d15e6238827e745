/*
 * Lets a user choose a video for the open cell, checks that the sheet and the place can take one,
 * asks, and uploads it. The reactive `upload` context is shared with the upload functions: it
 * carries the token and the progress, and its callback writes the finished video's address into
 * the cell as html.
 */
import { reactive } from 'vue'
import { cancelUpload, selectVideo, submitUpload, type VideoContext } from '@/backend/videoUtils'
import { confirmed, toast } from '@/platform/dialogs'
import { windowSize } from '@/platform/system'
import { store as session } from '@/session/store'
import { videoUsers } from '@/settings/settings'
import { placeOf } from '@/sheets/core/cells'
import type { OpenCell } from '@/sheets/ui/useOpenCell'
import { escapeHtml } from '@/text/html'
import type { GridEditor } from './sheetEditor'
import type { useSheetEdits } from './useSheetEdits'

const WIDE = 500

/** Puts a video in the place of a cell's text, which can be taken back, for the people who may. */
export function useCellVideo(
  editor: GridEditor,
  { write }: Pick<ReturnType<typeof useSheetEdits>, 'write'>,
  cell: OpenCell,
) {
  // Set by chooseVideo and read by updateVideoCell: the cell is closed before the upload starts,
  // so its own key can't be relied on by then.
  let key = ''
  const upload = reactive<VideoContext>({
    token: '',
    processPercent: 0,
    processPercentShow: false,
    updateVideoCell(url) {
      const look = 'width: 180px; height: auto; max-width: 100%;'
      const html = `<p><video controls src="${escapeHtml(url)}" style="${look}"></video></p>`
      void write(new Map([[key, { html }]]), '')
    },
  })

  async function chooseVideo() {
    key = cell.key.value
    // Copied at each choice, since the session's token may have changed after the context was
    // made.
    upload.token = session.token
    if (!(await selectVideo(upload))) return
    if (editor.sheet().kind !== 'dan') return toast("请使用'单层单列'表")
    if (!placeOf(editor.sheet(), key)) return toast('该位置不支持，请上传到表格内容部分')
    if (!(await confirmed({ title: '提示', content: '确认要上传视频吗？' }))) return
    cell.close()
    await submitUpload(upload)
  }

  return {
    upload,
    chooseVideo,
    cancel: () => cancelUpload(upload),
    // All three conditions must hold; a window of exactly 500 px is still too narrow.
    isOffered: () =>
      editor.ways.hasVideos && videoUsers.has(session.uid) && windowSize.width > WIDE,
  }
}
