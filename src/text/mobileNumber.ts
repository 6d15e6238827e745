/** The eleven digits of a mobile number written as among contacts, such as "+86 138 0013 8001". */
export const mobileNumber = (text: string) =>
  text
    .replace(/\D/g, '')
    .replace(/^(?:00)?86/, '')
    .slice(0, 11)
