/*
 * Lets a signed-in user keep delivery addresses and lets anyone look up the regions they refer to.
 * Each read and write is tied to the uid of the caller. Adding and deleting end in keepOneDefault
 * within the same transaction, and updating does so when isDefault is sent, so no reader meets a
 * user with two defaults. Rows pass through addressRecord on the way out, which adds the names of
 * their regions.
 */
import { allOf } from '../bounds/paging.ts'
import { insertRow, sql, updateRow, type Db } from '../db.ts'
import { nothing, ok, Refusal, type Form, type Operations } from '../operation.ts'
import { regionNames, regionsIn } from '../shop/regions.ts'

interface AddressRow {
  id: number
  uid: number
  linkMan: string
  mobile: string
  isDefault: number
  provinceId: number
  cityId: number
  districtId: number
  streetId: number
  address: string
}

/**
 * The add operation writes names from these two lists straight into SQL as columns, so they must
 * stay fixed here and never come from the keys of a form.
 */
const textFields = ['linkMan', 'mobile', 'address'] as const
const idFields = ['provinceId', 'cityId', 'districtId', 'streetId'] as const

function addressRecord(row: AddressRow) {
  const [provinceStr, cityStr, areaStr] = regionNames([row.provinceId, row.cityId, row.districtId])
  return { ...row, isDefault: row.isDefault === 1, provinceStr, cityStr, areaStr, streetStr: '' }
}

/** The fields of an address that a call sends. */
const sentFields = (form: Form) => ({
  ...form.texts(textFields),
  ...Object.fromEntries(
    idFields.filter((name) => form.has(name)).map((name) => [name, form.number(name)]),
  ),
})

/**
 * An id that belongs to somebody else is refused just like one that doesn't exist. Update and
 * delete rely on this check, because their own statements go by id alone.
 */
function readAddress(db: Db, uid: number, id: number): AddressRow {
  const row = sql<AddressRow>(db, 'SELECT * FROM address WHERE id = ? AND uid = ?').get(id, uid)
  if (!row) throw new Refusal(700, '地址不存在')
  return row
}

/** Whoever has addresses has one that orders go to: this one, or else the newest. */
function keepOneDefault(db: Db, uid: number, id?: number): void {
  // The present default sorts first, then the highest id. With addresses 4, 7 and 9 and 7 as
  // default, 7 stays chosen; once 7 is deleted, 9 takes over.
  const known = sql<number>(
    db,
    'SELECT id FROM address WHERE uid = ? ORDER BY isDefault DESC, id DESC',
  )
  const chosen = id ?? known.pluck().get(uid)
  // The comparison yields 1 for the chosen row and 0 for the others, so one statement both sets
  // the new default and clears the old.
  sql(db, 'UPDATE address SET isDefault = (id = ?) WHERE uid = ?').run(chosen, uid)
}

/** Delivery addresses, and the regions they are made of. */
export const addressOperations: Operations = {
  '/user/shipping-address/add'({ db, form, needUser }) {
    const uid = needUser().id
    if (!form.text('linkMan').trim()) throw new Refusal(400, '请填写收货人')
    if (!form.text('address').trim()) throw new Refusal(400, '请填写详细地址')
    return db.transaction(() => {
      // isDefault is left out of the comparison, so a repeated call finds the same row and can
      // still make it the default.
      const fields = { uid, ...sentFields(form) }
      // Whoever never heard that it arrived sends it again.
      const same = allOf(Object.entries(fields).map(([name, value]) => [`${name} = ?`, value]))
      const known = sql<number>(db, `SELECT id FROM address WHERE ${same.where}`).pluck()
      const id = known.get(...same.values) ?? insertRow(db, 'address', fields)
      // Without the flag the present default stays, but a first address becomes the default
      // anyway, being the only row to choose.
      keepOneDefault(db, uid, form.flag('isDefault') ? id : undefined)
      return ok({ id })
    })()
  },

  '/user/shipping-address/update'({ db, form, needUser }) {
    const uid = needUser().id
    const { id } = readAddress(db, uid, form.number('id'))
    db.transaction(() => {
      updateRow(db, 'address', id, sentFields(form))
      // Sending false for the address that is the default changes nothing, since it still sorts
      // first.
      if (form.has('isDefault')) keepOneDefault(db, uid, form.flag('isDefault') ? id : undefined)
    })()
    return ok({ id })
  },

  '/user/shipping-address/delete'({ db, form, needUser }) {
    const { id, uid } = readAddress(db, needUser().id, form.number('id'))
    db.transaction(() => {
      sql(db, 'DELETE FROM address WHERE id = ?').run(id)
      keepOneDefault(db, uid)
    })()
    return ok()
  },

  '/user/shipping-address/list/v2'({ db, needUser }) {
    const rows = sql<AddressRow>(
      db,
      'SELECT * FROM address WHERE uid = ? ORDER BY isDefault DESC, id DESC',
    ).all(needUser().id)
    if (!rows.length) return nothing('暂无收货地址')
    return ok({ result: rows.map(addressRecord), totalRow: rows.length, totalPage: 1 })
  },

  '/user/shipping-address/default/v2'({ db, needUser }) {
    const row = sql<AddressRow>(db, 'SELECT * FROM address WHERE uid = ? AND isDefault = 1').get(
      needUser().id,
    )
    return row ? ok({ info: addressRecord(row) }) : nothing('暂无默认地址')
  },

  '/user/shipping-address/detail/v2': ({ db, form, needUser }) =>
    ok({ info: addressRecord(readAddress(db, needUser().id, form.number('id'))) }),

  '/common/region/v2/province': () => ok(regionsIn(0)),

  '/common/region/v2/child'({ form }) {
    // The fallback is -1 because 0 is a real parent, the one whose children are the provinces.
    const regions = regionsIn(form.number('pid', -1))
    return regions.length ? ok(regions) : nothing('没有下级地区')
  },
}
