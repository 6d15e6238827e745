import { apiGet, apiPost } from '../request'

export interface Certificate {
  id: number
  /** Its holder. */
  uid: number
  name: string
  idcard: string
  certName: string
  certNo: string
  /** The issuer's article. */
  prize: number
  speciality: number
  type: string
  dateAdd: string
  [field: string]: unknown
}

/** Anybody may look a certificate up by its number and holder. */
export const searchCert = (form: { certNo: string; name: string }) =>
  apiPost<Certificate>('/makerCertificate/search', form)
export const getMycert = (token: string) => apiGet<Certificate[]>('/makerCertificate/my', { token })
