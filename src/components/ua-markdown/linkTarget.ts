import { decodeReferences } from '@/text/html'

/**
 * Where a link in an answer leads: a page of this app for its own web address, else the web. Answers
 * wrap addresses in code marks, escape them or leave out how they begin.
 */
export function linkTarget(written: string, ownDomain: string): string {
  const address = decodeReferences(written.replace(/^(?:`|%60|\s)+|(?:`|%60|\s)+$/g, ''))
  if (!address || address.startsWith('/pages/')) return address
  if (address.startsWith(`${ownDomain}/`)) return address.slice(ownDomain.length)
  return /^[a-z][a-z\d+.-]*:(?!\d)/i.test(address) ? address : `http://${address}`
}
