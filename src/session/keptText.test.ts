import { expect, it } from 'vitest'
import { keptText } from './keptText'
import { setStoreValue } from './store'

it("keeps a typed text for its author, and a guest's for whoever then signs in", () => {
  const spark = keptText<string>('spark')
  setStoreValue('uid', '')
  spark.write('还没有登录时写的')
  setStoreValue('uid', '7')
  expect(spark.read()).toBe('还没有登录时写的')
  spark.clear()

  spark.write('只有我知道')
  setStoreValue('uid', '')
  expect(spark.read()).toBeUndefined()
  setStoreValue('uid', '8')
  expect(spark.read()).toBeUndefined()
  setStoreValue('uid', '7')
  expect(spark.read()).toBe('只有我知道')
})
