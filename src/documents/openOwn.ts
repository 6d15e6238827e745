import { whileHere } from '@/platform/dialogs'
import type { QueryInput } from '@/platform/pages'
import { documentRoute } from '@/records/documentKinds'
import { openRoute } from '@/records/openRecord'
import { kindMadeAs } from './phoneCopy'

/** Opens a document that a host names, as the kind that it was made as. */
export async function openOwn(
  document: Parameters<typeof documentRoute>[0],
  more?: QueryInput,
): Promise<boolean> {
  const kind = await whileHere(() => kindMadeAs(document.id, document.kind))
  return openRoute(documentRoute({ ...document, kind }, more))
}
