import type { QuickAnswer } from '@/backend/second'
import { setCozeKeyConfig, setCozeKeyConfigBotItem } from '@/backend/second'
import { agentKeys } from '@/settings/settings'
import { store } from '@/session/store'

/** A field of a form for administrators. */
interface Field {
  name: string
  label: string
  placeholder?: string
  required?: boolean
  /** A text of many lines, at most so long. */
  longest?: number
  /** One of these instead of a text. */
  choices?: readonly { label: string; value: string }[]
}

export type AgentFields = Record<string, string>

interface AgentForm {
  button: string
  title: string
  fields: readonly Field[]
  start: AgentFields
  /** Emptied once they were taken in. */
  cleared: readonly string[]
  send: (fields: AgentFields) => Promise<QuickAnswer>
}

const id: Field = {
  name: 'id',
  label: 'ID',
  required: true,
  placeholder: '请输入ID（0:插入，非0:更新）',
}

/** The keys of the agent platform, and the agents that answer under them. */
export const agentForms = {
  key: {
    button: '密钥配置',
    title: 'coze_oauth_config 配置',
    fields: [
      id,
      { name: 'phone', label: '手机号', placeholder: '请输入手机号' },
      { name: 'realname', label: '姓名', placeholder: '请输入姓名' },
      { name: 'appId', label: 'App ID', placeholder: '请输入App ID' },
      { name: 'keyid', label: 'Key ID', placeholder: '请输入Key ID', longest: 1000 },
      {
        name: 'privateKey',
        label: '私钥',
        required: true,
        placeholder: '请输入私钥',
        longest: 3000,
      },
    ],
    start: { id: '0', phone: '', realname: '', appId: '', keyid: '', privateKey: '' },
    cleared: ['privateKey'],
    send: ({ id = '', phone = '', realname = '', appId = '', keyid = '', privateKey = '' }) => {
      const key = { phone, realname, appId, keyid, privateKey }
      return setCozeKeyConfig({ id: Number(id), hosted_uid: store.uid, ...key })
    },
  },
  bot: {
    button: '智能体id授权',
    title: 'coze_bot_keys 配置',
    fields: [
      id,
      { name: 'bot_id', label: 'bot_id', placeholder: '请输入bot_id' },
      { name: 'key_id', label: 'key_id', choices: agentKeys },
      { name: 'bot_name', label: 'bot_name', placeholder: '请输入bot_name' },
    ],
    start: { id: '0', bot_id: '', key_id: agentKeys[0]!.value, bot_name: '' },
    cleared: ['bot_id', 'bot_name'],
    send: ({ id = '', bot_id = '', key_id = '', bot_name = '' }) =>
      setCozeKeyConfigBotItem({ id: Number(id), bot_id, key_id, bot_name }),
  },
} satisfies Record<string, AgentForm>

export type AgentFormName = keyof typeof agentForms

/** An agent's id is a number, or still open. */
export const botIdError = (text = '') => (/^\d*$/.test(text) ? '' : '请输入数字')
