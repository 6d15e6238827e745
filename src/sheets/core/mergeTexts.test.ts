/*
 * Checks merging with a known source, joining without one, and the fallback that uses both.
 * `mergeTexts` works from the source nearest to theirs and gives undefined when both changed the
 * same words. `bothTexts` sets lines one after the other, while `weaveTexts` looks for shared
 * pieces and gives undefined when it finds too few. `keepBoth` picks among their results and
 * returns a text even where the others give up. Argument order matters: theirs goes first by
 * default.
 */
import { expect, it } from 'vitest'
import { bothTexts, keepBoth, mergeTexts, weaveTexts } from './mergeTexts'

// Columns: name, before, theirs, mine, merged; undefined stands for a conflict. Where both add at
// one place theirs comes first, unless only mine goes on with the word there: behind 第, 3章 goes
// before 好. Two different numbers behind the same word, 5章 and 3章, can't be ordered and conflict.
it.each([
  ['both begin', '', '<p>甲</p>', '<p>乙</p>', '<p>甲</p><p>乙</p>'],
  [
    'both begin a list',
    '<p></p>',
    '<ol><li>甲</li></ol>',
    '<ol><li>乙</li></ol>',
    '<ol><li>甲</li><li>乙</li></ol>',
  ],
  ['both write on', '<p>今天</p>', '<p>今天甲</p>', '<p>今天乙</p>', '<p>今天甲乙</p>'],
  [
    'one before, one behind',
    '<p>今天</p>',
    '<p>今天晴</p>',
    '<p>昨天和今天</p>',
    '<p>昨天和今天晴</p>',
  ],
  [
    'lines around an item that grows',
    '<ol><li>甲</li><li>乙</li></ol>',
    '<ol><li>甲</li><li>丙</li><li>乙</li><li>丁</li></ol>',
    '<ol><li>甲</li><li>乙乙</li></ol>',
    '<ol><li>甲</li><li>丙</li><li>乙乙</li><li>丁</li></ol>',
  ],
  [
    'a line and a word',
    '<ol><li>一</li></ol>',
    '<ol><li>一</li><li>二</li></ol>',
    '<ol><li>一<strong>！</strong></li></ol>',
    '<ol><li>一<strong>！</strong></li><li>二</li></ol>',
  ],
  [
    'one deletes elsewhere',
    '<p>甲，乙，丙</p>',
    '<p>乙，丙</p>',
    '<p>甲，乙，丙丁</p>',
    '<p>乙，丙丁</p>',
  ],
  [
    'signs stay whole',
    '<p>a &lt; b</p>',
    '<p>a &gt; b</p>',
    '<p>a &lt; b!</p>',
    '<p>a &gt; b!</p>',
  ],
  [
    'each changes other lines',
    '<p>一</p><p>二</p><p>三</p>',
    '<p>一甲</p><p>二</p><p>甲</p><p>三甲</p>',
    '<p>乙</p><p>一</p><p>二乙</p><p>三</p>',
    '<p>乙</p><p>一甲</p><p>二乙</p><p>甲</p><p>三甲</p>',
  ],
  ['words stay whole', '<p>tea</p>', '<p>two tea</p>', '<p>ten tea</p>', '<p>two ten tea</p>'],
  [
    'each changes two places',
    '<p>早上跑步，中午读书，晚上写字，十点睡觉。</p>',
    '<p>清早跑步，中午读书，晚上写信，十点睡觉。</p>',
    '<p>早上跑步，中午读<strong>好</strong>书，晚上写字，九点睡觉。</p>',
    '<p>清早跑步，中午读<strong>好</strong>书，晚上写信，九点睡觉。</p>',
  ],
  [
    'crossing looks',
    '<p>明天去公园</p>',
    '<p><strong>明天去</strong>公园</p>',
    '<p>明天<em>去公</em>园</p>',
    '<p><strong>明天<em>去</em></strong><em>公</em>园</p>',
  ],
  [
    'both got the same list from somebody and wrote on in it',
    '<p>今天</p>',
    '<p>今天</p><ol><li>先对账，再写信</li><li>下午去看老师，甲</li></ol>',
    '<p>今天</p><ol><li>先对账，再写信</li><li>下午去看老师，乙</li><li>早睡</li></ol>',
    '<p>今天</p><ol><li>先对账，再写信</li><li>下午去看老师，甲乙</li><li>早睡</li></ol>',
  ],
  [
    'both got the same sentence from somebody and wrote on behind it',
    '<p>今天</p>',
    '<p>今天先对账，再写信，下午去看老师，甲</p>',
    '<p>今天先对账，再写信，下午去看老师，乙</p>',
    '<p>今天先对账，再写信，下午去看老师，甲乙</p>',
  ],
  [
    'both rewrite one sentence',
    '<p>先喝一杯温水，再出门。</p>',
    '<p>吃一碗面条，再出门。</p>',
    '<p>写一页日记，再出门。</p>',
    undefined,
  ],
  [
    'one goes on with a word, the other writes behind it',
    '<p>明天下</p>',
    '<p>明天下我也去</p>',
    '<p>明天下午去</p>',
    '<p>明天下午去我也去</p>',
  ],
  ['a number stays with its word', '<p>第</p>', '<p>第好</p>', '<p>第3章</p>', '<p>第3章好</p>'],
  [
    'a number goes on, and the same one stands behind it',
    '<p>先读第1</p>',
    '<p>先读第12页</p>',
    '<p>我先读第1再写第1</p>',
    '<p>我先读第12页再写第1</p>',
  ],
  ['both count the same word', '<p>第</p>', '<p>第5章</p>', '<p>第3章</p>', undefined],
  [
    'both write on behind a blank',
    '<p>今天&nbsp;</p>',
    '<p>今天 有雨&nbsp;</p>',
    '<p>今天 变冷</p>',
    '<p>今天 有雨 变冷</p>',
  ],
  [
    'one writes much before and behind a short text',
    '<p>早睡。</p>',
    '<p>医生说，我应该每天都早睡，这样第二天精神好。</p>',
    '<p>早睡。晚安。</p>',
    '<p>医生说，我应该每天都早睡，这样第二天精神好。晚安。</p>',
  ],
  ['both write into what a template says', '题', '<p>题甲</p>', '<p>题乙</p>', '<p>题甲乙</p>'],
  ['both change the same word', '<p>早睡</p>', '<p>晚睡</p>', '<p>不睡</p>', undefined],
])('%s', (_, before, theirs, mine, merged) => {
  expect(mergeTexts([before], theirs, mine)).toBe(merged)
})

it('counts what had arrived already once', () => {
  // Theirs is nearer to the second source, so 甲 counts as old and stands once. Measured from the
  // empty text, both paragraphs would stay whole and 甲 would be there twice.
  const sources = ['', '<p>甲</p>']
  expect(mergeTexts(sources, '<p>甲，乙</p>', '<p>甲丙</p>')).toBe('<p>甲，乙丙</p>')
})

it('joins changes at both ends of a whole book', () => {
  // 30,000 lines on each side make far more than the million pairs that are compared, so no line
  // is matched and the book is merged as one stretch. That works because trimming the same start
  // and end leaves only a short change on each side.
  const book = '<p>一行</p>'.repeat(30_000)
  expect(mergeTexts([book], `<p>甲</p>${book}`, `${book}<p>乙</p>`)).toBe(
    `<p>甲</p>${book}<p>乙</p>`,
  )
})

// Columns: theirs, mine, both, with no source to tell old from new. Equal lines at the start and
// end are said once, but a line counted at the start can't count again at the end: two 甲 against
// one leave two. Between the ends a line needs at least two signs to count as shared, so the empty
// paragraphs both stay. A line that moved and grew is folded in: 丙006 goes into 丙006乙019.
it.each([
  ['<p>甲</p>', '<p>乙</p>', '<p>甲</p><p>乙</p>'],
  [
    '<p>题</p><p>甲</p><p>尾</p>',
    '<p>题</p><p>乙</p><p>尾</p>',
    '<p>题</p><p>甲</p><p>乙</p><p>尾</p>',
  ],
  ['<ol><li>一</li></ol>', '<ol><li>二</li></ol>', '<ol><li>一</li><li>二</li></ol>'],
  [
    '<ol><li>一</li><li>甲</li><li>尾</li></ol>',
    '<ol><li>一</li><li>乙</li><li>尾</li></ol>',
    '<ol><li>一</li><li>甲</li><li>乙</li><li>尾</li></ol>',
  ],
  [
    '<ol><li>一</li><li>甲</li></ol>',
    '<ol><li>一</li></ol><p>乙</p>',
    '<ol><li>一</li><li>甲</li><li>一</li></ol><p>乙</p>',
  ],
  ['<p>甲</p><p>甲</p>', '<p>甲</p>', '<p>甲</p><p>甲</p>'],
  [
    '<p>有雨</p><p>今天下午</p>',
    '<p>今天下午</p><p>变冷</p>',
    '<p>有雨</p><p>今天下午</p><p>变冷</p>',
  ],
  [
    '<p>乙002乙004</p><p>甲005</p><p>丙006乙019</p>',
    '<p>丙006</p><p>乙002乙004</p><p>甲005</p>',
    '<p>乙002乙004</p><p>甲005</p><p>丙006乙019</p>',
  ],
  [
    '<p>丙001丙002甲011</p><p>乙005</p>',
    '<p>乙005</p><p>丙001丙002丙014</p>',
    '<p>丙001丙002甲011丙014</p><p>乙005</p>',
  ],
  [
    '<p>甲</p><p></p><p>乙</p>',
    '<p>丙</p><p></p><p>丁</p>',
    '<p>甲</p><p></p><p>乙</p><p>丙</p><p></p><p>丁</p>',
  ],
])('%s and %s both stay', (theirs, mine, both) => {
  expect(bothTexts(theirs, mine)).toBe(both)
})

// Columns: what is shared, theirs, mine, woven. At least four shared signs are needed, and a name
// without a break is one piece, so 王小明 and 王小红 share nothing. Closing punctuation is ignored in
// the comparison and the longer piece is kept, as with 乙004 and 乙004，.
it.each([
  ['the beginning', '<p>今天下午，有雨</p>', '<p>今天下午，变冷</p>', '<p>今天下午，有雨变冷</p>'],
  ['both ends', '<p>甲003乙024丙031</p>', '<p>甲003甲041丙031</p>', '<p>甲003乙024甲041丙031</p>'],
  [
    'a later line',
    '<p>乙041</p><p>乙000甲055</p>',
    '<p>乙000丙032</p>',
    '<p>乙041</p><p>乙000甲055丙032</p>',
  ],
  [
    'the first line',
    '<p>甲015乙023</p>',
    '<p>甲015</p><p>丙014</p>',
    '<p>甲015乙023</p><p>丙014</p>',
  ],
  [
    'the middle, with another sign',
    '<p>甲003，乙004</p>',
    '<p>甲003，乙004，丙005</p>',
    '<p>甲003，乙004，丙005</p>',
  ],
  [
    'all words in another order',
    '<p>甲003乙004丁006</p>',
    '<p>甲003丁006乙004丙005</p>',
    '<p>甲003乙004丁006丙005</p>',
  ],
  ['too little', '<p>王小明</p>', '<p>王小红</p>', undefined],
  ['another build', '<p>今天下午，有雨</p>', '<ol><li>今天下午，变冷</li></ol>', undefined],
])('two texts that have %s in common say it once', (_, theirs, mine, both) => {
  expect(weaveTexts(theirs, mine)).toBe(both)
})

it('keeping both leaves nothing out, also where one took the place of what the other left', () => {
  const from = '<p>先说清楚</p>'
  // Weaving fails here, since 先说清楚再走 is one piece. The merge from `from` holds all signs of both
  // and is shorter than three paragraphs, so it wins.
  expect(keepBoth('<p>先说清楚再走</p>', '<p>先说清楚</p><p>别急</p>', from)).toBe(
    '<p>先说清楚再走</p><p>别急</p>',
  )
  // Theirs equals the source, so a plain merge would return 算了 alone and drop it; `keepBoth`
  // notices the loss and sets both down.
  expect(keepBoth(from, '<p>算了</p>', from)).toBe('<p>先说清楚</p><p>算了</p>')
  const moved = ['<p>乙002乙004</p><p>丙006乙019</p>', '<p>丙006</p><p>乙002乙004</p>'] as const
  // Mine has the same words in another order and nothing more, so theirs comes back as it was.
  expect(keepBoth(...moved, '<p>丙006</p>')).toBe(moved[0])
  const [theirs, mine] = [
    '<p>早起，<em>吃面</em>，出门走走</p>',
    '<p>早起，<b>写信</b>，出门走走</p>',
  ]
  // Without a source, the shared words around the gap hold the two texts together, and the
  // differing middles stand side by side with their own tags.
  expect(keepBoth(theirs, mine)).toBe('<p>早起，<em>吃面</em><b>写信</b>，出门走走</p>')
  const list = (...items: string[]) => `<ol><li>${items.join('</li><li>')}</li></ol>`
  // 写信 and 看海 each fill a whole item, so they become two items instead of running together in one.
  expect(keepBoth(list('写信', '给妈妈打电话'), list('看海', '给妈妈打电话'))).toBe(
    list('写信', '看海', '给妈妈打电话'),
  )
})
