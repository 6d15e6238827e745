import JSON5 from 'json5'
import { ref, shallowRef, watch } from 'vue'
import { answered, asAnswer, dataOf, isNone, isOk, unusable } from '@/backend/answers'
import { cmsPage } from '@/backend/operations'
import { useAnswer } from '@/backend/useAnswer'
import { keptText } from '@/session/keptText'
import { storedSurvey } from './storedSurvey'
import { emptySurvey, mergeSurveys, readSurvey, type Survey } from './survey'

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
  /** The text shown was typed before and never published. */
  const isKept = ref(false)

  const place = () => keptText<Survey>('survey', id.value)
  /** What that grew from: another phone may have published since. */
  const from = () => keptText<Survey>('surveyFrom', id.value)

  /** Only what was read, or is new, may be published: else it would replace what nobody saw. */
  /** Another phone deleted it: what is typed here can only become a new one. */
  const isGone = ref(false)
  /** As it is stored; undefined when it is gone. */
  async function newest() {
    const answer = await asAnswer(storedSurvey(id.value))
    isGone.value = isNone(answer)
    return isGone.value ? undefined : (await dataOf(Promise.resolve(answer))).survey
  }

  const {
    value: published,
    problem,
    load,
  } = useAnswer(async () => {
    const kept = readSurvey(place().read())
    const found = id.value ? await newest() : emptySurvey()
    if (!found && !kept) throw unusable('这份问卷已被删除')
    const stored = found ?? emptySurvey()
    isKept.value = !!kept
    survey.value = kept
      ? isGone.value
        ? kept
        : mergeSurveys(readSurvey(from().read()) ?? stored, kept, stored)
      : structuredClone(stored)
    return JSON.stringify(stored)
  })

  /** Takes in what another phone has published meanwhile; throws when nobody can tell. */
  async function takeNewest() {
    if (!id.value) return
    const stored = await newest()
    if (!stored) return
    const before = JSON.parse(published.value!) as Survey
    survey.value = mergeSurveys(before, survey.value, stored)
    published.value = JSON.stringify(stored)
  }

  async function open(wanted: number) {
    id.value = wanted
    if (!wanted) void readTemplates().then((found) => (templates.value = found))
    await load()
  }

  watch(
    survey,
    (value) => {
      if (published.value === undefined) return
      if (JSON.stringify(value) === published.value) return forgetDraft()
      place().write(value)
      from().write(JSON.parse(published.value) as Survey)
    },
    { deep: true },
  )

  function forgetDraft() {
    place().clear()
    from().clear()
  }
  function forget() {
    published.value = JSON.stringify(survey.value)
    forgetDraft()
  }

  /** Back to what is published, or to an empty one. */
  function discard() {
    survey.value = JSON.parse(published.value!) as Survey
    isKept.value = false
  }

  return {
    id,
    survey,
    templates,
    published,
    problem,
    isKept,
    isGone,
    open,
    load,
    takeNewest,
    forget,
    discard,
  }
}
