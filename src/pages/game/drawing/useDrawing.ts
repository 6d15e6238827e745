import { computed, ref, shallowRef } from 'vue'
import { answered, isOk } from '@/backend/answers'
import type { ExtJson } from '@/backend/operations'
import { uploadMedia } from '@/backend/upload'
import type { Stroke } from '@/games/drawing/strokes'
import type { Play } from '@/games/playRecord'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { toast, whileLoading } from '@/platform/dialogs'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { useLater } from '@/platform/useLater'
import type { Change } from '@/records/rewrite'
import { store } from '@/session/store'
import { unsentKey } from '@/text/ids'

/** A drawing as the phone keeps it. */
interface KeptDrawing {
  strokes: readonly Stroke[]
  /** The picture that the strokes were drawn over. */
  under?: string
  /** The stored picture that shows all of them; none while some wait. */
  picture?: string
}

const nameOf = (id: Play['id']) => `draw-${id}`
const waitingKey = (id: Play['id']) => unsentKey(store.uid, nameOf(id))
/** What is kept of a record's drawing, such as for a picture of several. */
export const keptDrawing = (id: Play['id']) =>
  getStorage<KeptDrawing>(waitingKey(id)) ||
  (getTempStorageData<KeptDrawing>(nameOf(id)) ?? undefined)

export const picturesOf = (record: Pick<Play, 'ext'>): string[] =>
  String(record.ext.pics ?? '')
    .split(',')
    .filter(Boolean)

/** The free record of a play with a finished picture more. */
export const withPicture = (ext: ExtJson = {}, url: string): string =>
  JSON.stringify({ ...ext, pics: [...picturesOf({ ext }), url].join() })

/** What is drawn for: a play, or whatever else keeps pictures. */
export type DrawnRecord = Pick<Play, 'id' | 'isMine' | 'ext' | 'change'>

/**
 * The drawing of a record. Strokes are on the phone as soon as the finger lifts; a picture of them is
 * stored by "完成" and on leaving, and what the line loses stays here until the next time.
 */
export function useDrawing(
  record: DrawnRecord,
  pad: () => { picture(): Promise<Blob> } | null,
  {
    fields = () => ({}),
    isMade = () => false,
  }: {
    /** Fields that name the newest picture, too. */
    fields?: (url: string) => Change
    /** Whether there is a picture even without a stroke. */
    isMade?: () => boolean
  } = {},
) {
  const pictures = computed(() => picturesOf(record))
  const newest = pictures.value.at(-1)
  const known = record.isMine ? keptDrawing(record.id) : undefined
  // What another phone drew since counts, unless strokes wait here.
  const isCurrent = !!known && (!known.picture || known.picture === newest)
  const strokes = shallowRef<readonly Stroke[]>(isCurrent ? known.strokes : [])
  const under = ref(isCurrent ? known.under : newest)
  let picture = isCurrent ? known.picture : newest
  const isWaiting = () => (strokes.value.length > 0 || isMade()) && !picture

  const keeping = useLater(300)
  function keep() {
    const drawing: KeptDrawing = { strokes: strokes.value, under: under.value, picture }
    // Only this phone has what waits: it goes neither with old answers nor with the login.
    if (isWaiting()) return setStorage(waitingKey(record.id), drawing)
    removeStorage(waitingKey(record.id))
    saveTempStorageData(nameOf(record.id), drawing)
  }
  function change(list: readonly Stroke[]) {
    strokes.value = [...list]
    picture = undefined
    keeping(keep)
    // A reload gives no time to write. Only very full sheets are kept a moment later, to stay quick.
    if (list.length < 500) keeping.flush()
  }
  /** Lays another picture under the strokes. */
  function drawOver(url: string) {
    under.value = url
    change(strokes.value)
  }

  /** Stores what is drawn; false, and the person knows, when only the phone has it. */
  async function save(): Promise<boolean> {
    const drawn = strokes.value
    const blob = await pad()?.picture()
    if (!blob || !record.isMine) return false
    const answer = await answered(uploadMedia(blob))
    const url = isOk(answer) ? answer.data.url : ''
    const isStored =
      !!url &&
      (await record.change(({ extJson }) => ({
        ...fields(url),
        postJsonString: withPicture(extJson, url),
      })))
    if (!isStored) {
      toast('上传失败，画还在这部手机里')
      return false
    }
    // Somebody may have gone on drawing meanwhile.
    if (strokes.value === drawn) {
      picture = url
      keep()
    }
    return true
  }

  const isShown = ref(false)
  async function finish() {
    if (!isWaiting() && !pictures.value.length) return toast('无绘图记录')
    isShown.value = !isWaiting() || (await whileLoading(save()))
  }

  /** Another scene needn't wait for the line: the strokes are safe already. */
  async function leave() {
    keeping.flush()
    if (isWaiting()) void save()
  }

  return { strokes, under, pictures, change, finish, leave, isShown, drawOver }
}
