import { http } from '@/platform/http'
import { store } from '@/session/store'
import { WORKFLOW_BASE_URL } from '@/settings/settings'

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

/** Runs a stored workflow and gives the files that it made; none when it had nothing to say. */
export async function runWorkflow(inputs: object): Promise<readonly unknown[]> {
  const { data } = await http(`${WORKFLOW_BASE_URL}/v1/workflows/run`, {
    headers: { Authorization: `Bearer ${store.token}` },
    json: { inputs, response_mode: 'streaming', user: `maker-user-${Date.now()}` },
  })
  const events = String(data)
    .split('\n')
    .filter((line) => line.startsWith('data: {'))
    .map(readEvent)
  const files = events.find((event) => event?.event === 'workflow_finished')?.data?.outputs?.files
  return Array.isArray(files) ? files : []
}

const addressOf = (file: unknown) => (file as { url?: unknown } | null)?.url

/** The address of a picture's spoken description; undefined where nobody looks at pictures. */
export async function image2Audio(picture: string): Promise<string | undefined> {
  const imageURLFile = { type: 'image', transfer_method: 'remote_url', url: picture }
  const files = await runWorkflow({ imageURL: picture, imageURLFile }).catch(() => [])
  const url = addressOf(files[0])
  return typeof url === 'string' && url ? new URL(url, WORKFLOW_BASE_URL).href : undefined
}
