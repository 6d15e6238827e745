/*
 * Records a voice, plays it back and hands it in. `toggle` moves between `start` and `stop`;
 * `stop` turns the running recording into `sample` and stores a copy under the person's id, from
 * which the next `useVoice` begins. Leaving the scope also stops a recording, even one whose
 * microphone opens only afterwards. The stored copy is removed once the voice has been accepted.
 */
import { computed, onScopeDispose, ref, shallowRef, toRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { uploadMedia } from '@/backend/upload'
import { voice } from '@/creation/kinds'
import { hasPoints, useCreation } from '@/creation/useCreation'
import { getTempStorageData, removeTempStorageData, saveTempStorageData } from '@/platform/cache'
import { toast } from '@/platform/dialogs'
import { dataUrlToFile, fileToDataUrl } from '@/platform/media'
import { createPlayer, type Player } from '@/platform/player'
import { onPageHide } from '@/platform/pages'
import { recordFile, type FileRecording } from '@/platform/recorder'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { useDraft } from '@/session/useDraft'
import { tellSubmitted } from './submitted'

const two = (value: number) => String(value).padStart(2, '0')
/**
 * Gives hours, minutes and seconds: 3725 becomes 01:02:05, as 3725 / 60 is 62 whole minutes, of
 * which 2 remain beyond the hour.
 */
export const clockOf = (seconds: number) =>
  [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => two(Math.floor(part))).join(':')

interface Sample {
  name: string
  file: File
}

/** A recording that isn't handed in yet lies on the phone, until its person signs out. */
const keyOf = () => `voice-${store.uid}`
/**
 * The file is stored as a data URL along with its own name, from which `readKept` builds a file
 * again.
 */
async function keep({ name, file }: Sample) {
  const kept = { name, file: file.name, url: await fileToDataUrl(file) }
  saveTempStorageData(keyOf(), kept, { stays: true })
}
function readKept(): Sample | undefined {
  const kept = getTempStorageData<{ name: string; file: string; url: string }>(keyOf())
  return kept ? { name: kept.name, file: dataUrlToFile(kept.url, kept.file) } : undefined
}

/** A recorded voice: made, listened to and handed in. */
export function useVoice() {
  const creation = useCreation(voice)
  const { draft, accepted } = useDraft('voice', { title: '' })
  const title = toRef(draft, 'title')
  const sample = shallowRef(readKept())
  const seconds = ref(0)
  const recording = shallowRef<FileRecording>()
  const player = shallowRef<Player>()
  // Covers the time before `recording` is set, when another tap would call `start` again and open
  // a second microphone.
  let isOpening = false
  let hasLeft = false
  let clock: ReturnType<typeof setInterval> | undefined

  const tip = computed(() =>
    recording.value
      ? '录制中，点击可结束录制'
      : sample.value
        ? '再次点击可重新录制'
        : '点击开始录制',
  )

  async function stop() {
    const running = recording.value
    if (!running) return
    // Cleared before the first wait, so a second call, such as the one on leaving, finds nothing
    // to stop.
    recording.value = undefined
    clearInterval(clock)
    seconds.value = 0
    sample.value = { name: String(Date.now()), file: await running.stop() }
    await keep(sample.value)
  }

  async function start() {
    if (isOpening) return
    isOpening = true
    try {
      if (!(await requireLogin()) || !(await hasPoints(creation.points.value ?? 0))) return
      silence()
      recording.value = await recordFile('voice')
      // The disposal found no recording to stop, so the late one is ended here and its sample
      // kept.
      if (hasLeft) return await stop() // while the phone asked for the microphone
      const begun = Date.now()
      // Counts from the starting time rather than by ticks, so a delayed tick doesn't make the
      // clock run slow.
      clock = setInterval(() => (seconds.value = Math.floor((Date.now() - begun) / 1000)), 250)
    } catch {
      toast('没有麦克风，或没有允许使用')
    } finally {
      isOpening = false
    }
  }

  function silence() {
    player.value?.release()
    player.value = undefined
  }

  function listen() {
    // A second tap while playing ends the playback. `silence` also runs at the end and on an
    // error, so `player` is set only while there is something to stop.
    if (player.value) return silence()
    const url = URL.createObjectURL(sample.value!.file)
    player.value = createPlayer(url, { onEnd: silence, onError: silence })
    void player.value.play()
  }

  async function submit() {
    // Ends a recording that is still running, so that what is handed in is the newest sample.
    await stop()
    const file = sample.value?.file
    if (!file) return toast('请录制声音')
    if (!title.value.trim()) return toast('请输入声音名称')
    const isAccepted = await creation.create({
      name: title.value,
      typed: title.value,
      wish: { mode: 2, gender: 'female' },
      async prepare() {
        const answer = await answered(uploadMedia(file))
        if (isOk(answer)) return { wish: { voice_urls: answer.data.url } }
        showRefusal(answer)
        return undefined
      },
    })
    if (!isAccepted) return
    accepted()
    // A refused voice never gets here, so its copy is still there for another try.
    removeTempStorageData(keyOf())
    await tellSubmitted(2)
  }

  // A call may end the app, and with it the recording.
  onPageHide(() => {
    // Takes what was heard so far without ending the recording; an empty file would replace a
    // useful copy, so it is skipped.
    const file = recording.value?.soFar()
    if (file?.size) void keep({ name: String(Date.now()), file })
  })
  onScopeDispose(() => {
    // Set for a `start` that is still waiting for the microphone, which `stop` can't reach yet.
    hasLeft = true
    silence()
    void stop()
  })

  const toggle = () => (recording.value ? stop() : start())
  return { creation, title, sample, seconds, recording, player, tip, toggle, listen, submit }
}
