import { addCertificate, type CertificateForm } from '@/backend/admin'
import { answered } from '@/backend/answers'
import { certKindsPageId } from './issuer'
import type { CertificateKind } from './coachKinds'

type Given = Pick<CertificateForm, 'name' | 'idcard' | 'certNo' | 'uid' | 'prize' | 'entryId'>

/** Issues a certificate of a kind; one that the page of kinds doesn't know stands there first. */
export const issueCertificate = (
  xtoken: string,
  kindName: string,
  kinds: CertificateKind[],
  given: Given,
) => {
  const kind = kinds.find(({ name }) => name === kindName)
  const certName = `${kindName}证书`
  const place = { cover: certKindsPageId, speciality: kind?.index ?? 0, type: kind?.type ?? '0' }
  return answered(
    addCertificate(xtoken, { ...given, ...place, certName, stamp: 1, logo: 1, sex: 1, grade: 0 }),
  )
}
