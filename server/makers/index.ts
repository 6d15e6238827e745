import { makePicture } from './demo/picture.ts'
import type { Makers } from './maker.ts'

export const makers: Makers = {
  picture: makePicture,
}
