/*
 * Makes clips, hums and songs in memory and reads their tracks back out of the finished bytes. One
 * silent clip of two seconds serves both the dubbing and the broken files. Tests that change bytes
 * work on a copy, since the clip is shared.
 */
import { expect, test } from 'vitest'
import { dub, hasPictures, humText, joinSongs, makeSong, shootFilm, soundLength } from './films.ts'
import { readTrack, secondsOf } from './mp4.ts'
import { drawScene } from './scene.ts'

const clip = shootFilm({ text: '猫', width: 64, height: 64, seconds: 2 })
const say = (text: string) => humText({ text, voice: 'a', rate: 1 })

test('a clip shows its pictures until the speech ends, and the speech follows the text', () => {
  const [short, long] = [say('早上好'), say('早上好，今天只做一件事，把桌子收拾干净')]
  const film = Buffer.from(dub({ film: clip, sound: long })!)
  const seconds = soundLength(long)!
  expect(seconds).toBeGreaterThan(soundLength(short)! + 2)
  expect(secondsOf(readTrack(film, 'soun')!)).toBeCloseTo(seconds, 3)
  // Precision 0 lets the pictures miss the sound's length by just under half a second.
  expect(secondsOf(readTrack(film, 'vide')!)).toBeCloseTo(seconds, 0)
  // The pictures lie in the file once, however often they are shown.
  expect(film.length).toBeLessThan(clip.length + long.length + 20_000)
})

test('an extended song is joined where the first one was left', () => {
  const tune = { title: '歌', lyric: '慢慢走', tags: '', seed: 'a' }
  const [first, second] = [4, 3].map((seconds) => makeSong({ ...tune, seconds }).sound)
  const song = joinSongs({ first: first!, seconds: 2.5, second: second!, title: '歌' })
  // 2.5 seconds kept of the first four, plus all 3 of the second, give 5.5.
  expect(song!.seconds).toBeCloseTo(5.5, 2)
})

test('no two texts give the same picture', () => {
  const texts = ['猫', '狗', '一只猫', '一只猫 ', '量子', '量子计算']
  const pictures = texts.map((text) => Buffer.from(drawScene(text, 64, 64).pixels).toString('hex'))
  expect(new Set(pictures).size).toBe(texts.length)
})

test('files that are cut off or made up are no films, and end soon', () => {
  const broken = [0, 8, 100, 500, 2000, clip.length - 100].map((size) => clip.subarray(0, size))
  const liar = Buffer.from(clip)
  // Twelve bytes past the name lies the count of samples, now far beyond what the file holds.
  liar.writeUInt32BE(0xffffffff, liar.indexOf('stsz') + 12)
  const endless = Buffer.from(clip)
  // The four bytes before a name are its box's size; stepping on by 0 would never end.
  endless.writeUInt32BE(0, endless.indexOf('mvhd') - 4)
  for (const file of [...broken, liar, endless]) expect(hasPictures(file)).toBe(false)
  expect(soundLength(clip)).toBeUndefined()
})
