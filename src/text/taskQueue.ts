type Job<Args extends unknown[] = unknown[], Result = unknown> = (
  ...args: Args
) => Result | Promise<Result>

interface TaskOptions<Result = unknown> {
  priority?: number
  /** Gets the error, or nothing and the job's result. */
  onComplete?: (error: unknown, result?: Result) => unknown
}

interface Task extends TaskOptions {
  task: () => unknown
  priority: number
}

/** Runs jobs one at a time: higher priorities first, equal ones in the order they came. */
export class AsyncTaskQueue {
  readonly defaultPriority = 5
  /** Gets every failure; without it they go to the console. */
  onError?: (error: unknown) => void
  private queue: Task[] = []
  private isProcessing = false
  private isAborted = false
  private onAllComplete?: () => unknown

  get length() {
    return this.queue.length
  }

  addTask<Args extends unknown[], Result>(
    job: Job<Args, Result>,
    options: TaskOptions<Result> | number = {},
    ...args: Args
  ) {
    const { priority, onComplete } = typeof options === 'number' ? { priority: options } : options
    const entry: Task = {
      task: () => job(...args),
      priority: priority || this.defaultPriority,
      onComplete: onComplete as Task['onComplete'],
    }
    const place = this.queue.findIndex((waiting) => waiting.priority < entry.priority)
    this.queue.splice(place < 0 ? this.queue.length : place, 0, entry)
    void this.process()
  }

  /** Called each time the queue has run empty. */
  setAllCompleteCallback(callback?: () => unknown, context?: unknown) {
    this.onAllComplete = callback?.bind(context)
  }

  clear() {
    this.queue = []
  }

  /** The running job ends; nothing else runs until `init`. */
  abort() {
    this.clear()
    this.isAborted = true
  }

  init() {
    this.clear()
    this.isAborted = false
  }

  private fail(error: unknown) {
    if (this.onError) this.onError(error)
    else console.error('TaskQueue Error:', error)
  }

  private async run({ task, onComplete }: Task) {
    try {
      const result = await task()
      await onComplete?.(undefined, result)
    } catch (error) {
      this.fail(error)
      await onComplete?.(error)
    }
  }

  private async process() {
    if (this.isProcessing || this.isAborted) return
    this.isProcessing = true
    while (this.queue.length && !this.isAborted)
      await this.run(this.queue.shift()!).catch((error: unknown) => this.fail(error))
    this.isProcessing = false
    if (this.isAborted) return
    try {
      await this.onAllComplete?.()
    } catch (error) {
      this.fail(error)
    }
  }
}

/** The one queue of the app. */
export const taskQueue = new AsyncTaskQueue()
