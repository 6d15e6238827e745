// Parts that documents host, mounted by themselves over a running app. The document is a record in the
// phone's store, so that it can be closed and opened again.
import { createApp, h, reactive, ref } from 'vue'
import ChatDock from '@/components/AIchat/ChatDock.vue'
import AiWrite from '@/components/aiWrite/aiWrite.vue'
import WriteSheet from '@/components/write/write.vue'
import DialogHost from '@/platform/dialogs/DialogHost.vue'
import { getStorage, setStorage } from '@/platform/storage'
import { autoLogin } from '@/session/session'

interface Document {
  messages?: object[]
  aiWriteData?: string
  write?: { biaoti: string; jilu: string }
}

const hosts = {
  chat: (document: Document, save: () => void) => ({
    setup() {
      const show = ref(true)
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
  writing: (document: Document, save: () => void) => () =>
    h(AiWrite, {
      aiWriteData: document.aiWriteData,
      onSaveAiWriteData(text: string) {
        document.aiWriteData = text
        save()
      },
    }),
  composition: (document: Document, save: () => void) => ({
    setup() {
      const sheet = ref<InstanceType<typeof WriteSheet>>()
      const record = reactive(document.write ?? { biaoti: '', jilu: '' })
      const prompt = '写一段小剧本，题目前用####分隔，正文前也用####分隔。'
      return () => [
        h('button', { onClick: () => sheet.value?.fnGenScript(prompt) }, '写剧本'),
        h(WriteSheet, {
          ref: sheet,
          pjipo: [record],
          param: { isMy: true },
          onUserData({ data }) {
            document.write = data
            save()
          },
        }),
      ]
    },
  }),
}

export async function mountPart(name: keyof typeof hosts) {
  void autoLogin()
  const document = reactive<Document>(getStorage<Document>('document') || {})
  const Host = hosts[name](document, () => setStorage('document', document))
  const place = window.document.createElement('div')
  place.style.cssText =
    'position:fixed;inset:0;z-index:100;overflow:auto;height:100%;background:var(--page)'
  window.document.body.append(place)
  createApp({ render: () => [h(Host), h(DialogHost)] }).mount(place)
}
