import { answered, isNone, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import { cmsArticlesV3, userDetail, type Article, type WrittenArticle } from '@/backend/operations'
import { confirmed, toast, turnWheels, whileLoading } from '@/platform/dialogs'
import { relaunch, rememberPlace } from '@/platform/pages'
import { deviceId } from '@/platform/system'
import { emptyAddress } from '@/records/createDocument'
import { writeAudio } from '@/records/audioLink'
import { everything, readLabels, type RecordLabel } from '@/records/labels'
import { newOnce, signature } from '@/records/newRecord'
import { rewrite } from '@/records/rewrite'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { fileLink, type AlbumLink } from './albumSheet'
import { deviceGate, sharedNotes } from './deviceGate'
import { clock } from './phoneParts'

/** Albums carry the name of their label behind this. */
export const albumMark = '专辑'
/** Where the labels of albums are kept in the user's settings. */
export const albumLabels = 'myqiangnum'
const firstLayers = Array.from({ length: 9 }, (_, at) => `分层${at + 1}`)

export interface Album {
  readonly id: number
  readonly title: string
  readonly label: string
  readonly layers: readonly string[]
}

/** A long list of layers goes on in the next fields; one of them holds a blank when it is empty. */
const layersOf = ({ tags, income, descript }: Article) =>
  [tags, income, descript]
    .map((part) => (part ?? '').trim())
    .join('')
    .split(',')
    .filter(Boolean)

/** The albums of this person, the newest first. */
async function readAlbums(): Promise<ApiResponse<Album[]>> {
  const { token, uid } = store
  const query = {
    categoryId: globalData.quancate,
    orderBy: 'newer',
    keywordsLike: albumMark,
  } as const
  const answer = await answered(cmsArticlesV3({ ...query, token, uid, page: 1, pageSize: 1000 }))
  if (isNone(answer)) return { code: 0, msg: '', data: [] }
  if (!isOk(answer)) return answer as ApiResponse<never>
  const albums = answer.data.result.map((article) => ({
    id: article.id,
    title: article.title,
    label: article.keywords.replace(albumMark, ''),
    layers: layersOf(article),
  }))
  return { ...answer, data: albums }
}

/** Makes an empty album, under a label or under none. */
export const createAlbum = (title: string, label = ''): Promise<ApiResponse<WrittenArticle>> =>
  newOnce('author', {
    ...signature(),
    categoryId: globalData.quancate,
    title: title.trim() || '新的专辑',
    keywords: albumMark + label,
    tags: firstLayers.join(),
    audio: writeAudio({
      kind: 'album',
      modeId: globalData.quancate,
      parentId: globalData.quancate,
    }),
    address: emptyAddress(),
    descript: ' ',
    status2: 0,
  })

/** Lets the person choose a layer of an album. Undefined when they don't. */
async function chooseLayer(labels: readonly RecordLabel[], albums: readonly Album[]) {
  const shelves = labels.map(({ originName, newName }) => ({
    text: newName,
    albums: albums.filter(
      ({ label }) => originName === everything.originName || label === originName,
    ),
  }))
  const items = shelves.map((shelf) => ({
    text: shelf.text,
    children: shelf.albums.map(({ title, layers }) => ({
      text: title,
      children: layers.map((text) => ({ text })),
    })),
  }))
  const places = await turnWheels(items).catch(() => undefined)
  if (!places) return undefined
  const [at = 0, place = 0, layer = 0] = places
  const album = shelves[at]?.albums[place]
  return album && { album, layer }
}

/** Writes a link into an album's sheet; whoever has it open takes it in. */
async function putLink({ id }: Album, link: AlbumLink): Promise<boolean> {
  let isFound = true
  const answer = await rewrite(id, ({ info }) => {
    const content = fileLink(info.content, link)
    isFound = content !== undefined
    return isFound ? { content } : undefined
  })
  if (!isOk(answer)) showRefusal(answer)
  else if (!isFound) toast('这个分层已不在专辑里')
  if (!isOk(answer) || !isFound) return false
  void deviceGate(sharedNotes, clock, String(id), deviceId()).write('save')
  return true
}

/** Puts a way to a document into an album that the person chooses. */
export async function fileIntoAlbum(title: string, address: string): Promise<boolean> {
  if (!(await requireLogin())) return false
  const isHere = rememberPlace()
  const [user, albums] = await whileLoading(
    Promise.all([answered(userDetail(store.token)), readAlbums()]),
  )
  if (!isHere()) return false
  if (!isOk(albums)) return showRefusal(albums)
  if (!albums.data.length) {
    const content = '当前没有专辑，请先去我的空间新建专辑?'
    const goes = await confirmed({ content, confirmText: '是', cancelText: '否' })
    if (goes) relaunch('/pages/myHome/index', { curIndex: 2 })
    return false
  }
  const labels = readLabels(isOk(user) ? user.data.ext?.[albumLabels] : undefined)
  const chosen = await chooseLayer(labels, albums.data)
  if (!chosen) return false
  const { album, layer } = chosen
  const link = { album: album.title, title, address, layer, layers: album.layers }
  const isFiled = await whileLoading(putLink(album, link))
  if (isFiled) toast('已添加至专辑', { duration: 1000 })
  return isFiled
}
