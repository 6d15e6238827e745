import { Refusal } from '../../operation.ts'
import { speak } from '../../services/speech.ts'
import { secondsOf } from '../filmLength.ts'
import type { Made, Making } from '../maker.ts'
import { chanceOf } from './chance.ts'
import { inWorker } from './studio.ts'

// What this server makes by itself while no real service is set. Words that a person types decide on
// every work, so that no two are alike.

/** In a text it makes a work fail, for trying out what follows then. */
const FAILS = 'MakeItFail'
function needLuck(text: string) {
  if (text.includes(FAILS)) throw new Refusal(500, '制作失败，请换个说法再试')
}

async function keepDrawing(making: Making, text: string, width: number, height: number) {
  return making.keep(await inWorker('drawPng', { text, width, height }), 'picture.png')
}

export interface PictureWish {
  prompt: string
  width: number
  height: number
  /** Addresses of pictures to go by. */
  images: string[]
}

export async function makePicture(making: Making<PictureWish>): Promise<Made> {
  const { prompt, width, height, images } = making.wish
  needLuck(prompt)
  const text = [prompt, ...images].join('\n')
  const small = 400 / Math.max(width, height)
  making.report(10)
  const [across, down] = [width, height].map((side) => Math.round(side * small))
  const thumb = await keepDrawing(making, text, across!, down!)
  making.report(30)
  return { made: { pictures: [{ url: await keepDrawing(making, text, width, height), thumb }] } }
}

export interface VideoWish {
  prompt: string
  images: string[]
  isWide: boolean
}

export async function makeVideo(making: Making<VideoWish>): Promise<Made> {
  const { prompt, images, isWide } = making.wish
  needLuck(prompt)
  const text = [prompt, ...images].join('\n')
  const [width, height] = isWide ? [640, 368] : [368, 640]
  making.report(10)
  const cover = await keepDrawing(making, text, width!, height!)
  making.report(40)
  const film = await inWorker('shootFilm', { text, width: width!, height: height!, seconds: 8 })
  const video = await making.keep(film, 'film.mp4')
  return { made: { video, cover }, videos: [video] }
}

export interface SongWish {
  title: string
  lyric: string
  /** What it is about, where nobody has written words. */
  theme: string
  tags: string
  isInstrumental: boolean
  /** An earlier song that goes on from this second. */
  from?: { clip: Clip; seconds: number }
}

export interface Clip {
  title: string
  audio: string
  picture: string
  video: string
  lyric: string
  tags: string
  seconds: number
  /** What the song's key and harmony come from. */
  seed: string
  /** The song before it, and where that was left. */
  before?: { audio: string; seconds: number }
}

const SONG = 32

export async function makeSongs(making: Making<SongWish>): Promise<Made> {
  const { title, lyric, theme, tags, isInstrumental, from } = making.wish
  needLuck(title + lyric + theme)
  const sing = async (turn: number): Promise<Clip> => {
    const seed = from ? from.clip.seed : `${title}\n${lyric}\n${theme}\n${tags}\n${turn}`
    const words = `${lyric || theme}\n${turn}`
    const tune = { title, lyric: words, tags, seed, seconds: SONG + turn * 4 }
    const { sound, video, seconds } = await inWorker('makeSong', tune)
    making.report(50)
    return {
      title,
      lyric: isInstrumental ? '' : lyric,
      tags,
      seconds,
      seed,
      audio: await making.keep(sound, 'song.wav'),
      video: await making.keep(video, 'song.mp4'),
      picture: await keepDrawing(making, title + words, 480, 480),
      before: from && { audio: from.clip.audio, seconds: from.seconds },
    }
  }
  const clips = await Promise.all([1, 2].map(sing))
  return { made: { clips }, videos: clips.map(({ video }) => video) }
}

/** Puts an extended song behind the one that it goes on from. */
export async function joinSongs(making: Making<{ clip: Clip; title: string }>): Promise<Made> {
  const { clip, title } = making.wish
  const { audio, seconds } = clip.before!
  const [first, second] = [await making.read(audio), await making.read(clip.audio)]
  const song = await inWorker('joinSongs', { first, seconds, second, title })
  if (!song) throw new Refusal(500, '歌曲文件读不出来')
  const whole: Clip = {
    ...clip,
    title,
    before: undefined,
    seconds: song.seconds,
    audio: await making.keep(song.sound, 'song.wav'),
    video: await making.keep(song.video, 'song.mp4'),
  }
  return { made: { clips: [whole] }, videos: [whole.video] }
}

/** Stands for the demo person's face. */
const DEMO_FACE = '我在窗边喝茶'

/** A clip that somebody has uploaded; without one somebody is drawn. */
const clipOf = async ({ read }: Making, video: string): Promise<Uint8Array> =>
  video
    ? read(video)
    : inWorker('shootFilm', { text: DEMO_FACE, width: 368, height: 480, seconds: 8 })

/** A voice is its sample: what it says later sounds after it. */
export async function trainVoice(making: Making<{ sample: string }>): Promise<Made> {
  const { sample } = making.wish
  if (sample && !(await making.read(sample)).length) throw new Refusal(400, '录音是空的')
  return { made: { sample } }
}

export async function cloneAvatar(making: Making<{ video: string; cover: string }>): Promise<Made> {
  const { video, cover } = making.wish
  const clip = await clipOf(making, video)
  const isFilm = await inWorker('hasPictures', clip)
  if (!isFilm) throw new Refusal(400, '读不出这段视频的画面，请上传 MP4 或 MOV 视频')
  if (video) return { made: { video, cover } }
  const drawn = await keepDrawing(making, DEMO_FACE, 368, 480)
  return { made: { video: await making.keep(new Uint8Array(clip), 'me.mp4'), cover: drawn } }
}

export interface SpeechWish {
  text: string
  /** The sample of the voice that speaks. */
  voice: string
  rate: number
}

export interface Speech {
  url: string
  seconds: number
  /** Tones in place of words: this machine has no speech program. */
  isHummed: boolean
}

async function saySomething({ text, voice, rate }: SpeechWish) {
  needLuck(text)
  const pitch = Math.round(20 + chanceOf(`voice:${voice}`)() * 60)
  const spoken = await speak(text, { pitch, rate })
  const sound = spoken
    ? new Uint8Array(Buffer.concat(spoken.pieces))
    : await inWorker('humText', { text, voice, rate })
  return { sound, isHummed: !spoken }
}

export async function makeSpeech(making: Making<SpeechWish>): Promise<Made> {
  const { sound, isHummed } = await saySomething(making.wish)
  const seconds = (await inWorker('soundLength', sound)) ?? 0
  const speech: Speech = { url: await making.keep(sound, 'speech.wav'), seconds, isHummed }
  return { made: speech }
}

export interface FilmWish {
  /** The avatar's clip and picture. */
  video: string
  cover: string
  /** What is said, and by whom, or a sound of the person's own. */
  speech?: SpeechWish
  audio?: string
}

/** The speech comes first: how long it is decides on the price. */
export async function makeFilm(making: Making<FilmWish>): Promise<Made> {
  const { video, cover, speech, audio } = making.wish
  const said = speech && (await saySomething(speech))
  const sound = said?.sound ?? (await making.read(audio!))
  const seconds = await secondsOf(sound)
  making.report(40)
  making.settle(Math.ceil(seconds / 60))
  const film = await inWorker('dub', { film: await clipOf(making, video), sound })
  if (!film) throw new Refusal(400, '读不出这个形象的画面，请重新克隆')
  const url = await making.keep(film, 'film.mp4')
  const shown = video ? cover : await keepDrawing(making, DEMO_FACE, 368, 480)
  const made = { video: url, cover: shown, seconds, isHummed: !!said?.isHummed }
  return { made, videos: [url] }
}
