/** What `descript` says of a document. Lists of other things have marks of their own. */
export const marks = {
  normal: '更新',
  pinned: '置顶',
  /** Made in another document, where it is found. */
  part: '二级',
  /** Made in such a part. */
  partOfPart: '三级',
}
