/** Who brings parcels, by the numbers under which the shop ships with them. */
export const shippers = [
  { value: 386, label: '极兔速递' },
  { value: 57, label: '顺丰速运' },
  { value: 379, label: '京东快递' },
  { value: 75, label: '韵达速递' },
  { value: 61, label: '申通快递' },
  { value: 81, label: '圆通速递' },
  { value: 89, label: '中通快递' },
  { value: 16, label: 'EMS' },
]
