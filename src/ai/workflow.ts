import { http } from '@/platform/http'
import { store } from '@/session/store'
import {
  API_KEY_Image2Audio,
  API_KEY_QueryImageAudio,
  WORKFLOW_BASE_URL,
} from '@/settings/settings'

interface WorkflowEvent {
  event?: string
  data?: { outputs?: { files?: unknown } }
}

function readEvent(line: string): WorkflowEvent | undefined {
  try {
    return JSON.parse(line.slice('data:'.length)) as WorkflowEvent
  } catch {
    return undefined
  }
}

/** Runs the workflow of a key and gives the files that it made; none when it had nothing to say. */
async function runWorkflow(key: string, inputs: object): Promise<readonly unknown[]> {
  const { data } = await http(`${WORKFLOW_BASE_URL}/v1/workflows/run`, {
    headers: { Authorization: `Bearer ${key || store.token}` },
    json: { inputs, response_mode: 'streaming', user: `maker-user-${Date.now()}` },
  })
  const events = String(data)
    .split('\n')
    .filter((line) => line.startsWith('data: {'))
    .map(readEvent)
  const files = events.find((event) => event?.event === 'workflow_finished')?.data?.outputs?.files
  return Array.isArray(files) ? files : []
}

/**
 * The address of a picture's spoken description, made when none is stored; undefined where nobody looks
 * at pictures.
 */
export async function image2Audio(picture: string): Promise<string | undefined> {
  const imageURL = picture
  const [row] = await runWorkflow(API_KEY_QueryImageAudio, { imageURL }).catch(() => [])
  let [url] = Object.values(row ?? {}) as unknown[]
  if (!url) {
    const imageURLFile = { type: 'image', transfer_method: 'remote_url', url: picture }
    const making = runWorkflow(API_KEY_Image2Audio, { imageURL, imageURLFile })
    const [file] = await making.catch(() => [])
    url = (file as { url?: unknown } | undefined)?.url
  }
  return typeof url === 'string' && url ? new URL(url, WORKFLOW_BASE_URL).href : undefined
}
