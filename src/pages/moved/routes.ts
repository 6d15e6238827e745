/*
 * Turns each entry of an address table into a page that draws nothing and, once mounted, redirects
 * to the page named there. The query passes on unchanged unless the entry brings a function that
 * builds another, which may have to look something up first.
 */
import { defineComponent, onMounted } from 'vue'
import {
  usePage,
  parseAddress,
  type PageRecord,
  type Query,
  type QueryInput,
  useWaysOn,
} from '@/platform/pages'

type Target = [path: string, query?: (query: Query) => QueryInput | Promise<QueryInput>]

/** The parent of a mode tells the list which tenant it belongs to. */
async function withParent({ id = '', subMain = '' }: Query) {
  // Imported only when such an address is opened, so the route table itself doesn't pull the
  // module in.
  const { getModeInfo } = await import('@/records/modes')
  const mode = await getModeInfo({ modeId: id, subMain })
  // A mode that isn't found gives the category 0, and the redirect still takes place.
  return { id, cateId: mode?.modeInfo.pid ?? 0 }
}

async function album({ id }: Query) {
  const { globalData } = await import('@/settings/globalData')
  return { id, cateId: globalData.quancate, pid: globalData.quancate }
}

/** Addresses that menus and stored links name, and the page that does their work. */
const moved: Record<string, Target> = {
  'pages/think/alltool': ['pages/alltool/index'],
  'pages/think/records/index': ['pages/modeRecords/index', withParent],
  'pages/think/tucao': ['pages/think/zuhe'],
  'pages/think/liushui': ['pages/think/zuhe'],
  'pages/think/album': ['pages/think/zuhe', album],
  'pages/search/index': ['pages/square/search'],
  'pages/private/search': ['pages/square/search'],
  'pages/game2/card': ['pages/game/scene/card'],
}

const signpost = (path: string, queryOf: Target[1] = (query) => query) =>
  defineComponent({
    setup() {
      const page = usePage()
      const { goBack, redirectPage } = useWaysOn()
      onMounted(async () => {
        try {
          // The lookup is awaited inside the try, so its failure leads back instead of leaving an
          // empty page.
          redirectPage(path, await queryOf(parseAddress(page!.address).query))
        } catch {
          goBack()
        }
      })
      return () => null
    },
  })

export default Object.entries(moved).map(([path, target]) => ({
  path,
  // Wrapped like an imported module, with the component as its default, to match the routes that
  // use import().
  load: () => Promise.resolve({ default: signpost(...target) }),
})) satisfies PageRecord[]
