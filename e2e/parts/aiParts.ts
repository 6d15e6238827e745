// Parts that documents host, mounted by themselves over a running app. The document is a record in the
// phone's store, so that it can be closed and opened again.
import { createApp, h, provide, reactive, ref, shallowRef } from 'vue'
import ChatDock from '@/components/AIchat/ChatDock.vue'
import AiWrite from '@/components/aiWrite/aiWrite.vue'
import FcSht from '@/components/fc-sht/fc-sht'
import LsSht from '@/components/ls-sht/ls-sht'
import ZuhePage from '@/pages/think/zuhe/ZuhePage.vue'
import DialogHost from '@/platform/dialogs/DialogHost.vue'
import { pageScopeKey, type PageScope } from '@/platform/pages/hooks'
import { makeEntry } from '@/platform/pages/stack'
import { getStorage, setStorage } from '@/platform/storage'
import { keptText } from '@/session/keptText'
import { autoLogin } from '@/session/session'
import { store as session } from '@/session/store'
import { isGrid } from '@/sheets/core/cells'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import { createContentStore } from '@/sheets/store/contentStore'

/**
 * One record serves every host, and each reads only the fields it needs. Everything is optional,
 * because a phone without a stored record starts from an empty object.
 */
interface Document {
  sheets?: StoredGroups
  isReader?: boolean
  messages?: object[]
  aiWriteData?: string
  /** Of a combination document that stands inside another page. */
  thinkID?: string
}

/** These sheets stand without the AI, and in an order of their own. */
const told = {
  onTableMove: null,
  onAskAi() {},
  onOpenRuler() {},
  onTapKeywordMap() {},
}

/**
 * Each entry takes the document and a save function and returns a component. Hosts that keep
 * changes write them into the document first and save afterwards, since save stores the record as
 * it stands at that moment.
 */
const hosts = {
  sheets: (document: Document, save: () => void) => ({
    setup() {
      const store = createContentStore(document.sheets ?? newSheets, {
        uid: session.uid,
        random: Math.random,
        // sending is called before the save and the function it returns only after it, so the
        // store hears of acceptance once the record has been written.
        changed() {
          document.sheets = store.records()
          const accepted = store.sending()
          save()
          accepted()
        },
      })
      const groups = shallowRef(store.groups)
      // A shallowRef notices only that its value is replaced, so the groups are assigned again at
      // each notice from the store.
      store.listen(() => (groups.value = store.groups))
      const param = {
        thinkId: 1,
        thinkTitle: '一份文档',
        modeId: 1,
        modeName: '',
        audio: '',
        editEnable: !document.isReader,
        owner: session.uid,
        income: '',
      }
      return () =>
        groups.value.flatMap((sheets, group) =>
          sheets.map((sheet, at) => {
            // The position within the group comes before the group's number: the second sheet of
            // the first group gets '1,0' and '1_0'.
            const place = {
              key: sheet.title.key,
              bname: `${at},${group}`,
              biaoId: `${at}_${group}`,
            }
            return isGrid(sheet)
              ? h(FcSht, { ...place, ...told, sheet, store, param })
              : h(LsSht, { ...place, ...told, sheet, store, param })
          }),
        )
    },
  }),
  combination: ({ thinkID }: Document) => ({
    setup() {
      // The page expects a scope from the page stack, which doesn't exist here. This one gives it
      // an address with the document's id and reports it as permanently in front, visible and
      // drawn.
      provide(pageScopeKey, {
        entry: makeEntry(0, `/pages/think/zuhe?thinkID=${thinkID}&cateId=127699&pid=122322`),
        isEmbedded: true,
        hooks: new Set() as PageScope['hooks'],
        isFront: () => true,
        isVisible: () => true,
        isDrawn: () => true,
        scroller: () => undefined,
        nameWindow: () => {},
      })
      return () => h(ZuhePage, { tableWidth: '100%' })
    },
  }),
  chat: (document: Document, save: () => void) => ({
    setup() {
      const show = ref(true)
      // The button stays mounted beside the dock, so a closed chat can be opened again with its
      // saved messages.
      return () => [
        h('button', { onClick: () => (show.value = true) }, 'AI对话'),
        h(ChatDock, {
          show: show.value,
          'onUpdate:show': (isOpen) => (show.value = !!isOpen),
          messages: document.messages as never,
          onSaveMessages(messages) {
            document.messages = messages
            save()
          },
        }),
      ]
    },
  }),
  // This host is a plain render function without setup. Reading aiWriteData from the reactive
  // document is what renders it again after a save.
  writing: (document: Document, save: () => void) => () =>
    h(AiWrite, {
      aiWriteData: document.aiWriteData,
      onSaveAiWriteData(text: string) {
        document.aiWriteData = text
        save()
      },
    }),
}

const cell = (text: string) => ({ text, bgcolor: '#fff', color: '#333', lsid: 0, weight: 'normal' })
/**
 * Rows are separated by '/' and cells by ','. For example, ',甲,乙/一,,' becomes two rows of three
 * cells, with blanks wherever nothing stands between the commas.
 */
const table = (type: string, names: string) => ({
  sheettype: 'quanjing',
  type,
  biaoti: '',
  onezong: '',
  jinju: '',
  jilu: names.split('/').map((row) => row.split(',').map(cell)),
})
/**
 * Its rows hold plain strings, not the cell objects that table builds.
 */
const flow = {
  sheettype: 'liushui',
  biaoti: '',
  onezong: '',
  jinju: '',
  cateInfo: [{ cate1Name: '现状' }, { cate1Name: '办法' }],
  jilu: [
    ['', ''],
    ['', ''],
  ],
}
/**
 * Used when the record has no sheets yet: a first group of two sheets and a second group of one.
 */
const newSheets = [
  [table('dan', ',甲,乙/一,,/二,,/总,,'), flow],
  [table('luoxuan', ',,/主题,内容,内容/总,,')],
]

/**
 * Mounts one host over the running app as a Vue app of its own. The login is started but not
 * awaited, so the part appears without waiting for it.
 */
export async function mountPart(name: keyof typeof hosts) {
  void autoLogin()
  // Because the record is reactive, what a host writes into it also reaches the render functions
  // that read it.
  const document = reactive<Document>(getStorage<Document>('document') || {})
  const Host = hosts[name](document, () => setStorage('document', document))
  const place = window.document.createElement('div')
  place.style.cssText =
    'position:fixed;inset:0;z-index:100;overflow:auto;height:100%;background:var(--page)'
  window.document.body.append(place)
  // The dialog host is mounted along with the part, since this second app shares no component tree
  // with the one underneath.
  createApp({ render: () => [h(Host), h(DialogHost, { keep: keptText })] }).mount(place)
}
