import {
  cloneAvatar,
  joinSongs,
  makeFilm,
  makePicture,
  makeSongs,
  makeSpeech,
  makeVideo,
  trainVoice,
} from './demo/making.ts'
import type { Makers } from './maker.ts'
import { remoteMakers } from './remote.ts'

/** Who makes what: this server itself, or the service that the environment names for a kind. */
export const makers: Makers = {
  picture: makePicture,
  video: makeVideo,
  song: makeSongs,
  join: joinSongs,
  voice: trainVoice,
  avatar: cloneAvatar,
  film: makeFilm,
  speech: makeSpeech,
  ...remoteMakers(),
}
