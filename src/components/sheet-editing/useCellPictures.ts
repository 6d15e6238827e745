/*
 * Takes one image file from the picker or from a caller, shrinks it, works out its size in the
 * cell, has it paid for where pictures aren't free, uploads it and inserts it. The cell's key is
 * fixed when the work begins, so the picture lands there even if another cell is open by the end.
 * The id of a paid order lies in storage from the payment until an upload succeeds, which lets a
 * later attempt use it after a failed upload.
 */
import { answered, isOk, showRefusal, silence } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { uploadMedia } from '@/backend/upload'
import { checkOrder } from '@/backend/utility'
import { confirmed, toast, whileLoading } from '@/platform/dialogs'
import { chooseImages, compressPicture, pictureSize } from '@/platform/media'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { order } from '@/session/order'
import { answerGoods } from '@/session/purse'
import { store as session } from '@/session/store'
import { isPlaceholder } from '@/sheets/core/cellHtml'
import { findCell } from '@/sheets/core/cells'
import type { OpenCell } from '@/sheets/ui/useOpenCell'
import { globalData } from '@/settings/globalData'
import { escapeHtml } from '@/text/html'
import type { SheetEditor } from './sheetEditor'

/** The longer side of a picture in a cell, in px. */
const SIDE = 121
/** An order that was paid for a picture which never arrived: the next picture uses it. */
const PAID = 'pictureOrder'

/**
 * With `high` the height is fixed and the width follows: 400×200 at 100 gives 200×100. Without it
 * the longer side becomes SIDE: 400×200 gives 121×60, as 60.5 is rounded down.
 */
const sizeInCell = ({ width, height }: { width: number; height: number }, high?: number) =>
  high
    ? { width: Math.floor((high * width) / height), height: high }
    : width > height
      ? { width: SIDE, height: Math.floor((SIDE * height) / width) }
      : { width: Math.floor((SIDE * width) / height), height: SIDE }

/** Pictures of long texts: small ones are uploaded as they are, others as JPEG and no higher than this. */
const SMALL = 750
const HIGH = 1200
const WIDE = 5000

/**
 * A picture of 3000×2400 gets the scale 0.5, from 1200 / 2400, and so a longer side of 1500. One
 * of 600×900 keeps its size, as the scale never exceeds 1, but still becomes a JPEG.
 */
async function shrink(file: File): Promise<File> {
  const { width, height } = await pictureSize(file)
  if (width <= SMALL && height <= SMALL) return file
  const scale = Math.min(1, WIDE / width, HIGH / height)
  const maxSide = Math.round(scale * Math.max(width, height))
  return compressPicture(file, { quality: 0.8, type: 'image/jpeg', maxSide })
}

/** A picture costs as much as an answer of the AI. */
async function pay(): Promise<boolean> {
  let paid = getStorage<Id>(PAID)
  if (!paid) {
    const answer = await order('picture', { goodsJsonStr: answerGoods(), autoDeliver: true })
    if (!isOk(answer)) return showRefusal(answer)
    paid = answer.data.id
    setStorage(PAID, paid)
  }
  // A check that throws gives undefined, which is not a refusal: the order stays in storage and
  // the next attempt asks about it again. After a plain no it is forgotten, so that the next
  // attempt places a new one.
  const isGood = await checkOrder(session.uid, paid).catch(() => undefined)
  if (isGood) return true
  if (isGood === undefined) {
    toast(silence.msg)
    return false
  }
  removeStorage(PAID)
  toast('失败，请检查积分是否为0')
  return false
}

/** Puts pictures into the cell that was open when they were chosen. */
export function useCellPictures(editor: SheetEditor, cell: () => OpenCell) {
  const { pictures } = editor.ways
  const isFree = () => globalData.configData.uploadPicFree || !!pictures?.isFree

  // If the cell is still open, its text editor takes the picture; otherwise the picture is
  // appended to the stored html, where a placeholder gives way to it.
  function put(key: string, src: string, size: { width: number; height: number }) {
    const { key: open, editor: text } = cell()
    if (open.value === key && text.value) return text.value.insertPicture({ src, ...size })
    const html = findCell(editor.sheet(), key)?.html
    // Undefined means that the cell is gone; an empty cell has '' and goes on.
    if (html === undefined) return toast('这个格子已经不在了')
    const picture = `<p><img src="${escapeHtml(src)}" width="${size.width}" height="${size.height}"></p>`
    editor.store().edit(key, { html: (isPlaceholder(html) ? '' : html) + picture })
  }

  async function upload(key: string, file: File) {
    const small = await (pictures ? shrink(file) : compressPicture(file, { quality: 0.8 }))
    // Measured before paying, so a file that can't be read as a picture throws before it costs
    // anything.
    const size = sizeInCell(await pictureSize(small), pictures?.height)
    if (!isFree() && !(await pay())) return
    const answer = await answered(uploadMedia(small))
    if (!isOk(answer)) return showRefusal(answer, '图片没有上传成功，请重试')
    removeStorage(PAID)
    put(key, answer.data.url, size)
  }

  /** For pictures that were chosen, pasted or dropped. */
  async function insertPicture([file]: readonly File[], key = cell().key.value) {
    // Further files are ignored, and without a file or an open cell nothing happens.
    if (!file || !key) return
    if (!globalData.configData.uploadPic) return toast('这里还不能放图片')
    await whileLoading(upload(key, file)).catch((error: unknown) => {
      console.warn('no picture in the cell', error)
      toast('这张图片打不开')
    })
  }

  async function selectPhoto() {
    // Read before the picker opens, because another cell may be open once a picture is chosen.
    const key = cell().key.value
    if (!isFree() && !getStorage('uploadImgTip')) {
      const content = '上传一张图片，扣1积分'
      await confirmed({ title: '提示', content, confirmText: '我知道了', showCancel: false })
      setStorage('uploadImgTip', 'ok')
      return
    }
    await insertPicture(await chooseImages(), key)
  }

  return { insertPicture, selectPhoto }
}
