import { shallowReactive } from 'vue'
import { holdBack, rememberPlace } from '../pages'

export interface ModalOptions {
  title?: string
  content: string
  showCancel?: boolean
  cancelText?: string
  confirmText?: string
  confirmColor?: string
}

export interface TextOptions {
  title: string
  value?: string
  placeholder?: string
  multiline?: boolean
  /** Nobody beside the phone reads along. */
  isSecret?: boolean
  /** Told when nothing was typed; the question stays. */
  ifEmpty?: string
  /** Says what is wrong with a text, if anything; the question stays. */
  check?: (text: string) => string | undefined
  /** Stores the text. False keeps the question open, with what was typed. */
  save?: (text: string) => Promise<boolean | void>
  cancelText?: string
}

export interface IconItem {
  /** A picture's address. */
  img: string
  text: string
}

/** A choice on the first of several wheels; its children stand on the next. */
export interface WheelItem {
  text: string
  children?: WheelItem[]
}

/** An entry of a menu. */
export interface MenuItem<H = unknown> {
  label: string
  /** A picture's address. */
  icon?: string
  /** A short text at the right, such as a key that does the same. */
  keys?: string
  enable: boolean
  handler?: H
  /** One level only. An item that has the list, even an empty one, opens it and is never chosen. */
  children?: MenuItem<H>[]
}

export type Question =
  | ({ kind: 'modal' } & ModalOptions)
  | ({ kind: 'text' } & TextOptions)
  | { kind: 'sheet'; items: string[]; title?: string }
  | { kind: 'menu'; items: MenuItem[]; x: number; y: number }
  | { kind: 'icons'; items: IconItem[]; title?: string }
  | { kind: 'wheels'; items: WheelItem[]; title: string }
  | { kind: 'link'; title: string; url: string; picture: string }

export interface Asked {
  id: number
  question: Question
  answer: (value: unknown) => void
  cancel: (how?: CancelWay) => void
}

export type CancelWay = 'button' | 'mask' | 'back'

export interface Notice {
  id: number
  text: string
  icon: 'success' | 'fail' | 'none' | 'loading'
}

/** What every question rejects with when the person closes it; the shell keeps it out of the log. */
export class Cancelled extends Error {
  override name = 'Cancelled'
  constructor(readonly how: CancelWay) {
    super(`closed by ${how}`)
  }
}

/** What `DialogHost` draws: one question at a time, and one slot for toast and loading. */
export const dialogState = shallowReactive<{
  asked?: Asked
  notice?: Notice
  preview?: { urls: string[]; index: number; close: () => void }
}>({})

let lastId = 0

function ask<T>(question: Question): Promise<T> {
  dialogState.asked?.cancel('back')
  return new Promise<T>((resolve, reject) => {
    const id = ++lastId
    const close = () => {
      release()
      if (dialogState.asked?.id === id) dialogState.asked = undefined
    }
    const cancel = (how: CancelWay = 'button') => {
      close()
      reject(new Cancelled(how))
    }
    const release = holdBack(() => cancel('back'))
    const answer = (value: unknown) => {
      close()
      resolve(value as T)
    }
    dialogState.asked = { id, question, answer, cancel }
  })
}

/** Asks or tells something; a newer call replaces an open one. Rejects on cancel. */
export function $showModal(options: ModalOptions): Promise<{ confirm: true }> {
  return ask({ kind: 'modal', ...options })
}

/** The same question for an `if`. */
export function confirmed(options: ModalOptions): Promise<boolean> {
  return $showModal(options).then(
    () => true,
    () => false,
  )
}

/** Asks before something goes for good. */
export const confirmedLoss = (content = '删除后不可恢复，确定要删除吗？') =>
  confirmed({ content, confirmColor: 'var(--warning)' })

/** Lets the person choose; gives the place in the list. Rejects on cancel. */
export function showActionSheet(items: string[], title?: string): Promise<number> {
  return ask({ kind: 'sheet', items, title })
}

/** Asks for a text. Rejects on cancel. */
export function askText(options: TextOptions): Promise<string> {
  return ask({ kind: 'text', ...options })
}

/** A menu at a touch point, kept on the screen; gives the chosen item. Rejects on cancel. */
export function openMenu<H>(
  point: { x: number; y: number },
  items: MenuItem<H>[],
): Promise<MenuItem<H>> {
  return ask({ kind: 'menu', items, ...point })
}

type Action = () => unknown

/** A menu that does what was chosen: one without an action can't be, and false leaves it out. */
export async function chooseAction(
  point: { x: number; y: number },
  actions: Readonly<Record<string, Action | false | undefined>>,
) {
  const items = Object.entries(actions).flatMap(([label, handler]): MenuItem<Action>[] =>
    handler === false ? [] : [{ label, enable: !!handler, handler }],
  )
  const chosen = await openMenu(point, items).catch(() => undefined)
  await chosen?.handler?.()
}

/** A menu of a few texts; gives the place in the list. */
export async function popupMenu(point: { x: number; y: number }, texts: string[]): Promise<number> {
  const items = texts.map((label, handler) => ({ label, enable: true, handler }))
  return (await openMenu(point, items)).handler!
}

/** A panel of pictures with labels, four to a row. Rejects on cancel. */
export function showIconPanel(items: IconItem[], title?: string): Promise<number> {
  return ask({ kind: 'icons', items, title })
}

/** Lets the person turn wheels that depend on each other; gives the place on each. Rejects on cancel. */
export function turnWheels(items: WheelItem[], title = '请选择'): Promise<number[]> {
  return ask({ kind: 'wheels', items, title })
}

/** Shows an address as text and QR code; resolves when the person has copied it. */
export function showLink(link: { title: string; url: string; picture: string }): Promise<void> {
  return ask({ kind: 'link', ...link })
}

let noticeTimer: ReturnType<typeof setTimeout> | undefined

function notify(text: string, icon: Notice['icon'], duration: number) {
  clearTimeout(noticeTimer)
  dialogState.notice = { id: ++lastId, text, icon }
  if (duration) noticeTimer = setTimeout(() => (dialogState.notice = undefined), duration)
}

export interface ToastOptions {
  icon?: 'success' | 'fail' | 'none'
  duration?: number
}

/** A short notice; it also ends a loading sign. Long texts stay a little longer. */
export function toast(text: string, options: ToastOptions = {}) {
  const { icon = 'none', duration = Math.min(6000, 1500 + Math.max(0, text.length - 10) * 80) } =
    options
  notify(text, icon, duration)
}

export function showLoading(text = '加载中') {
  notify(text, 'loading', 0)
}

/** Ends the loading sign; a toast that took its place stays. */
export function hideLoading() {
  if (dialogState.notice?.icon === 'loading') dialogState.notice = undefined
}

/** Shows the loading sign until something is done. It covers what `work` told before it first waited. */
export function whileLoading<T>(work: Promise<T>, text = ''): Promise<T> {
  showLoading(text)
  return work.finally(hideLoading)
}

let isTapped = () => false

/**
 * Waits for what a tap opens, asks or copies something with. For a second tap meanwhile, and once one has gone
 * on to another page, it rejects as a closed question does: the rest of the tap doesn't happen.
 */
export async function whileHere<T>(work: () => Promise<T>, text = ''): Promise<T> {
  if (isTapped()) throw new Cancelled('back')
  const isHere = rememberPlace()
  isTapped = isHere
  try {
    const found = await whileLoading(work(), text)
    if (isHere()) return found
  } finally {
    if (isTapped === isHere) isTapped = () => false
  }
  throw new Cancelled('back')
}

/** Shows pictures on the whole screen: swipe, pinch, save. */
export function previewPictures(urls: string[], index = 0) {
  if (!urls.length) return
  dialogState.preview?.close()
  const close = () => {
    release()
    dialogState.preview = undefined
  }
  const release = holdBack(close)
  dialogState.preview = { urls, index: Math.min(Math.max(0, index), urls.length - 1), close }
}
