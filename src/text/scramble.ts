// Keeps plain ids out of page links. It hides nothing from somebody who has the app.

const env = (import.meta.env ?? {}) as Record<string, string | undefined>

/** The key of every scrambled link; links only open where it is the same. */
const linkKey = env.VITE_SCRAMBLE_KEY || '73950284wxkmdrfqh'

const digits = '0123456789'
const upper = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'
const lower = 'abcdefghijklmnopqrstuvwxyz'
/** None of these signs needs escaping in an address. */
const linkSigns = `${lower}${digits}${upper}_`
/** The signs an escaped text is made of. */
const symbols = `${digits}${upper}${lower}%`
/** Signs that escaping leaves alone, and one more; they are written as "%80" to "%87". */
const specials = '@*_+-./!'

const unique = (text: string) => [...new Set(text)].join('')

const escapeText = (text: string) =>
  text.replace(/[^\w@*+\-./]/g, (sign) => {
    const code = sign.charCodeAt(0)
    const hex = code.toString(16).toUpperCase()
    return code < 256 ? `%${hex.padStart(2, '0')}` : `%u${hex.padStart(4, '0')}`
  })

const unescapeText = (text: string) =>
  text.replace(/%u([\da-f]{4})|%([\da-f]{2})/gi, (_, long: string, short: string) =>
    String.fromCharCode(Number.parseInt(long ?? short, 16)),
  )

/** The key's own order of signs for texts of that length. */
function alphabetOf(key: string, length: number): string {
  const signs = unique(key + linkSigns)
  const sum = [...signs].reduce((total, sign) => total + sign.charCodeAt(0), length)
  const slots = Array.from({ length: signs.length }, () => '')
  ;[...signs].forEach((sign, place) => {
    slots[(place * (sum % signs.length)) % signs.length] += sign
  })
  return slots.reverse().join('')
}

/** Each sign of the escaped text becomes one other sign, depending on its place. */
function encryptLink(text: string, key: string): string {
  const plain = escapeText(text).replace(
    /[@*_+\-./!]/g,
    (sign) => `%${80 + specials.indexOf(sign)}`,
  )
  const alphabet = alphabetOf(key, plain.length)
  return [...plain]
    .map((sign, place) => alphabet[(symbols.indexOf(sign) + 2 * place) % alphabet.length])
    .join('')
}

function decryptLink(scrambled: string, key: string): string {
  const alphabet = alphabetOf(key, scrambled.length)
  const size = alphabet.length
  const plain = [...scrambled].map(
    (sign, place) => symbols[(alphabet.indexOf(sign) - ((2 * place) % size) + size) % size] ?? '',
  )
  return unescapeText(
    plain.join('').replace(/%8([0-7])/g, (_, place: string) => specials[Number(place)]!),
  )
}

/** Mixes the key into the bytes; the same step undoes it. */
const mix = (bytes: Uint8Array, key: string) => {
  const signs = unique(key)
  return bytes.map((byte, place) => byte ^ signs.charCodeAt(place % signs.length))
}

const encryptBase64 = (text: string, key: string) =>
  btoa(String.fromCharCode(...mix(new TextEncoder().encode(text), key)))

const decryptBase64 = (text: string, key: string) =>
  new TextDecoder().decode(
    mix(
      Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0)),
      key,
    ),
  )

export const AesTools = {
  encrypt(text: string | number, mode: string): string {
    if (mode === 'Aes64') return encryptLink(String(text), linkKey)
    if (mode === 'Base64') return encryptBase64(String(text), linkKey)
    throw new Error('Unsupported encryption type')
  },

  /** An altered text gives some other text, never an error, in the mode of the links. */
  decrypt(text: string, mode: string): string {
    if (mode === 'Aes64') return decryptLink(text, linkKey)
    if (mode === 'Base64') return decryptBase64(text, linkKey)
    throw new Error('Unsupported decryption type')
  },

  /** Documents of these kinds have scrambled ids in their links. */
  isNeedEncrypt: (kind: string) => kind === 'tuopu' || kind === 'luoxuan',
}

/** How many signs of an alphabet of that size stand for one character. */
function digitsFor(size: number): number {
  let count = 1
  while (size ** count <= 255) count++
  return count
}

/** The older scrambler; private-space passwords of long ago are still stored in it. */
export const aesPlugin = {
  Encrypt(text: string, key = `${digits}${lower}`): string | false {
    const signs = unique(key)
    const size = signs.length
    if (size < 2) return false
    const plain = escapeText(text)
    const width = digitsFor(size)
    return [...plain]
      .map((sign) => {
        let rest = sign.charCodeAt(0) - (plain.length % 13)
        let group = ''
        for (let place = 0; place < width; place++) {
          group = signs[rest % size] + group
          rest = Math.floor(rest / size)
        }
        return group
      })
      .join('')
  },

  Decrypt(text: string, key = `${digits}${lower}`): string | false {
    const signs = unique(key)
    if (signs.length < 2) return false
    const width = digitsFor(signs.length)
    const count = Math.floor(text.length / width)
    const plain = Array.from({ length: count }, (_, place) => {
      const group = text.slice(text.length - (count - place) * width).slice(0, width)
      const code = [...group].reduce((sum, sign) => sum * signs.length + signs.indexOf(sign), 0)
      return String.fromCharCode(code + (count % 13))
    })
    return unescapeText(plain.join(''))
  },
}
