import type { SpeechError, SpeechRequest } from './adapters'
import type { TTSCore } from './ttsCore'

type Id = string | number

export interface SpeechTask<Info = unknown> {
  id: Id
  text: string
  /** These go before the queue's own text and rate. */
  options?: Pick<SpeechRequest, 'content' | 'speechRate'>
  onHighlight?: (id: Id) => void
  onScrollIntoView?: (id: Id) => void
  onUnhighlight?: (id: Id) => void
  onSuccess?: () => void
  onFail?: (error: SpeechError) => void
  /** Free notes of the caller, told by `getStatus`. */
  cellInfo?: Info
}

type Engine = Pick<
  TTSCore,
  'startSpeech' | 'stopSpeech' | 'pauseSpeech' | 'resumeSpeech' | 'getSpeakingStatus' | 'destroyTTS'
>

/** Reads texts one after the other and tells which one is being read. */
export class TTSQueue {
  queue: SpeechTask[] = []
  isPaused = false
  currentTask?: SpeechTask
  speechRate = 1.2
  onAllTasksFinishedCallback?: () => void
  #highlighted?: SpeechTask
  /** Grows with each text: the end of one that was given up must not move the queue on. */
  #run = 0
  /** A text that `clear` gave up and that may still be heard. */
  #leftover = false

  constructor(private readonly engine: Engine) {}

  add(task: SpeechTask) {
    if (!task.text || !task.id) {
      console.warn('TTS Queue: 添加的任务无效，必须包含 text 和 id 属性')
      return
    }
    this.queue.push(task)
    if (this.queue.length === 1 && !this.currentTask) this.#processQueue()
  }

  #processQueue() {
    if (this.isPaused || this.currentTask) return
    this.#unhighlight()
    const task = this.queue.shift()
    if (!task) return this.onAllTasksFinishedCallback?.()

    // Two texts are never heard at once.
    if (this.#leftover) this.engine.stopSpeech()
    this.#leftover = false
    this.currentTask = task
    this.#highlighted = task
    const run = ++this.#run
    const next = () => {
      this.currentTask = undefined
      this.#processQueue()
    }
    task.onHighlight?.(task.id)
    task.onScrollIntoView?.(task.id)
    void this.engine.startSpeech({
      content: task.text,
      speechRate: this.speechRate,
      ...task.options,
      finish: () => {
        task.onSuccess?.()
        if (run === this.#run) next()
      },
      fail: (error) => {
        if (run !== this.#run) return // given up before it began
        task.onFail?.(error)
        if (run === this.#run) next()
      },
    })
  }

  #unhighlight() {
    const task = this.#highlighted
    this.#highlighted = undefined
    task?.onUnhighlight?.(task.id)
  }

  setSpeechRate(rate: number) {
    if (typeof rate === 'number' && rate > 0) this.speechRate = rate
  }

  getSpeechRate = () => this.speechRate

  setAllTasksFinishedCallback(callback?: () => void) {
    this.onAllTasksFinishedCallback = callback
  }

  /** Where a phone can't pause inside a text, the queue waits at its end. */
  pause() {
    if (this.isPaused && !this.engine.getSpeakingStatus()) return
    this.engine.pauseSpeech()
    this.isPaused = true
  }

  resume() {
    if (!this.isPaused) return
    this.isPaused = false
    if (this.currentTask) this.engine.resumeSpeech()
    else if (this.queue.length || this.#highlighted) this.#processQueue()
  }

  /** Forgets all texts. The one being spoken is heard to its end unless another one starts. */
  clear() {
    this.#leftover ||= this.currentTask !== undefined
    this.#run += 1
    this.queue = []
    this.currentTask = undefined
    this.#unhighlight()
  }

  stopAll() {
    this.engine.destroyTTS()
    this.clear()
    this.#leftover = false
  }

  getStatus() {
    return {
      isSpeaking: this.engine.getSpeakingStatus(),
      isPaused: this.isPaused,
      pendingCount: this.queue.length,
      currentTaskText: this.currentTask?.text,
      currentCellInfo: this.currentTask?.cellInfo,
    }
  }
}
