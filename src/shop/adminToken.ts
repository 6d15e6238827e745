import { adminLogin } from '@/session/adminSession'

/** Lets the shop's staff in, anew for each page; "" for everybody else. */
export const adminToken = async () => (await adminLogin('orders'))?.xtoken ?? ''
