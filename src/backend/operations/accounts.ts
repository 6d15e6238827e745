import { apiAddress, apiGet, apiPost } from '../request'

/** A new login. */
export interface Login {
  token: string
  uid: number
}

export interface LoginForm {
  pwd: string
  deviceId: string
  deviceName: string
  expireSeconds: number
}

export interface RegisterForm {
  code: string
  nick: string
  pwd: string
  /** The first extension object of the new user, as JSON. */
  postJsonString: string
  autoLogin: false
  referrer: string
}

/** Code 0 when the token is valid. */
export const checkToken = (token: string) => apiGet('/user/check-token', { token })
export const loginout = (token: string) => apiGet('/user/loginout', { token })
export const deleteMe = (token: string) => apiPost('/user/delete', { token })

export const login_mobile = (
  mobile: string,
  pwd: string,
  deviceId: string,
  deviceName: string,
  expireSeconds: number,
) => apiPost<Login>('/user/m/login', { mobile, pwd, deviceId, deviceName, expireSeconds })
export const login_email = (form: LoginForm & { email: string }) =>
  apiPost<Login>('/user/email/login', form)

/** 10000: the number is already registered. */
export const register_mobile = (form: RegisterForm & { mobile: string }) =>
  apiPost('/user/m/register', form)
/** 10000: the address is already registered. */
export const register_email = (form: RegisterForm & { email: string }) =>
  apiPost('/user/email/register', form)

/** 10000: no such user. */
export const resetPwdUseMobileCode = (mobile: string, pwd: string, code: string) =>
  apiPost('/user/m/reset-pwd', { mobile, pwd, code })
export const resetPwdUseEmailCode = (email: string, pwd: string, code: string) =>
  apiPost('/user/email/reset-pwd', { email, pwd, code })
export const bindMobile = (form: { token: string; mobile: string; code: string }) =>
  apiPost('/user/m/bind-mobile', form)

/** Sends a code by SMS, once the code of the picture with that key is right. */
export const smsValidateCode = (mobile: string, key: string, picCode: string) =>
  apiGet('/verification/sms/get', { mobile, key, picCode })
export const mailValidateCode = (mail: string) => apiGet('/verification/mail/get', { mail })
/** Address of a picture that shows a code. */
export const graphValidateCodeUrl = (key: string | number = Math.random()) =>
  apiAddress(`/verification/pic/get?key=${key}`)

interface WechatLogin {
  code: string
  expireSeconds: number
  postJsonString: string
}

/** Signs in with a WeChat code; an unknown WeChat user gets a new account. */
export const wechatLogin = (form: WechatLogin & { appid: string }) =>
  apiPost<Login>('/user/wxsns/authorization', form)
/** The same for a code given inside the WeChat browser. */
export const wechatBrowserLogin = (form: WechatLogin) => apiPost<Login>('/user/wxmp/auth', form)

interface WechatBinding {
  code: string
  token: string
}

/** Ties the WeChat user behind the code to the account. */
export const bindWechat = (form: WechatBinding) => apiPost('/user/wxsns/bindOpenid', form)
export const wxBindOpenid = (form: WechatBinding) => apiPost('/user/wxmp/bindOpenid', form)
