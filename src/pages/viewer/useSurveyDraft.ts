import JSON5 from 'json5'
import { ref, shallowRef, watch } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { cmsPage, yuyueItemDetail } from '@/backend/operations'
import { keptText } from '@/session/keptText'
import { emptySurvey, readSurvey, type Survey } from './survey'

export interface Template {
  id: string
  name: string
  icon: string
  color: string
  data: Survey
}

const TEMPLATES = 1029

async function readTemplates(): Promise<Template[]> {
  const page = await answered(cmsPage(TEMPLATES))
  if (!isOk(page)) return []
  try {
    const templates = JSON5.parse<unknown>(page.data.info.content)
    return Array.isArray(templates) ? (templates as Template[]) : []
  } catch {
    return []
  }
}

/** The questionnaire being made. What isn't published yet waits on the phone. */
export function useSurveyDraft() {
  const id = ref(0)
  const survey = ref<Survey>(emptySurvey())
  const templates = shallowRef<Template[]>([])
  /** Only what was read, or is new, may be published: else it would replace what nobody saw. */
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  /** The text shown was typed before and never published. */
  const isKept = ref(false)
  let published = ''

  const place = () => keptText<Survey>('survey', id.value)

  async function load(wanted = id.value) {
    id.value = wanted
    state.value = 'loading'
    if (wanted) {
      const answer = await answered(yuyueItemDetail(wanted))
      const stored = isOk(answer) ? readSurvey(answer.data.info.content) : undefined
      if (!stored) return (state.value = 'failed')
      survey.value = stored
    } else void readTemplates().then((found) => (templates.value = found))
    published = JSON.stringify(survey.value)
    const kept = readSurvey(place().read())
    isKept.value = !!kept
    if (kept) survey.value = kept
    return (state.value = 'ready')
  }

  watch(
    survey,
    (value) => {
      if (state.value !== 'ready') return
      if (JSON.stringify(value) === published) place().clear()
      else place().write(value)
    },
    { deep: true },
  )

  function forget() {
    published = JSON.stringify(survey.value)
    place().clear()
  }

  /** Back to what is published, or to an empty one. */
  function discard() {
    survey.value = JSON.parse(published) as Survey
    isKept.value = false
  }

  return { id, survey, templates, state, isKept, load, forget, discard }
}
