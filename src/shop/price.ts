/** Goods at this price are shown, but not sold here. */
const NOT_FOR_SALE = 1_000_000

export const isForSale = ({ minPrice }: { minPrice: number }) => minPrice !== NOT_FOR_SALE
