// Ways of thinking and categories that the code tells from the others. All of them, and what they hold,
// are content of the back end: who runs the app with content of their own changes the numbers here.

export const modeIds = {
  /** 日程安排 */
  schedule: 107006,
  /** 答案书 */
  answerBook: 120132,
  /** 易经答案书 and 五行测试, which give answers, too. */
  hexagrams: 120131,
  fiveElements: 120130,
  /** 三量写作 */
  writing: 144275,
  /** 火花碰撞 */
  spark: 142215,
  /** 流程标尺 */
  ruler: 171075,
  /** 我的一天, today and in older editions. */
  day: 199052,
  olderDays: [163015, 164222, 168944, 168945],
  /** 未来我的一天, likewise. */
  futureDay: 199053,
  olderFutureDay: 198672,
  /** 空白的日子: its days are added in pairs. */
  blankDays: 199176,
  /** 心理全景图: its first sheet is drawn as rings. */
  rings: 202779,
  /** 双运线打卡 */
  bothLines: 203217,
  /** 项目路线图 */
  roadmap: 192655,
  /** 结构拆解 */
  structure: 201722,
  /** 知识归纳 */
  knowledge: 195410,
  /** 读书解构 */
  bookStructure: 198417,
  /** Two more that begin with a text to study. */
  studyWithLesson: 181254,
  studyTogether: 198613,
  /** 八步深想, and its two relatives: private, and written by an organisation. */
  eightSteps: 172434,
  eightStepsOwn: 179919,
  eightStepsShared: 196600,
  /** Its documents belong to the organisation, whatever their kind. */
  teamwork: 181794,
  /** 私密日记: opens with the person's private-space password. */
  diary: 127699,
  /** Its first page is shown without its first and third group. */
  shortened: 159348,
  /** Filed under another kind, but a combination of sheets. */
  combined: 159349,
  /** The themes of their flows are chosen on the radar. */
  radarThemes: [198372, 198531],
  /** Asks for a topic first. */
  topicFirst: 137515,
  /** Talks that begin with a question and a choice among their steps. */
  asksFirst: [204045, 1207143, 1207196, 1207198, 1207199],
  /** Its page behaves differently when it was opened as a tool. */
  toolMaker: 162748,
  /** Draws a tool at random. */
  randomTool: 162648,
  /** Its records are counted across all people. */
  crowd: 175350,
  /**
   * 流量轴线: people and groups, searches over their days, their topologies; a day of somebody, and what a
   * search led to.
   */
  people: { person: 180969, analysis: 180970, axis: 181147, day: 181148, findings: 181149 },
  /** What somebody's day is also written in. */
  dayTools: { time: 167632, line: 178244 },
  /** Games that are played on a document, beside `crowd`. */
  documentGames: [184757, 198395],
  /** 成长螺旋, the flow in which people talk about one, and what changed each day. */
  growthSpiral: 179706,
  spiralTalk: 180926,
  spiralChanges: 180927,
  /** 自己排的路线: a topology that begins almost empty. */
  freeRoute: 199051,
  /** 思考流水线: a topology that others reuse as a plan. */
  assemblyLine: 202767,
  /** 从细处做起 */
  details: 179324,
  /** 合一: what the parts of a circle have in common. */
  union: 177654,
  /** 归零, the flows that its cells lead to, and where its circles lead. */
  zero: { whole: 187461, first: 187462, others: 187463, centre: 187464 },
  /** An item of a topology that opens the page for drawing on a body. */
  bodyDrawing: 1207102,
  /** Energy chains, as steps of games: plain ones, those of a radar's words, and the parts of a web. */
  energyChain: 184562,
  radarChain: 189277,
  knownWeb: 189701,
  /** 自由流水: nine free heads. */
  freeFlow: 151706,
  /** 吉祥成长内涵: what a mascot leads to. */
  mascotGrowth: 192522,
  particles: 197804,
  /** 人群问题需求流量轴线 */
  needs: 187909,
  /** 游戏里的流水 */
  gameFlow: 181804,
  /** The flows that a board game and the two acts of a story or a film are written in. */
  boardGame: 192964,
  story: { past: 195939, future: 195940 },
  film: { known: 195986, future: 195987 },
  museum: 195873,
  /** 时光情景剧 */
  stagePlay: 198395,
  /** 我的人生游戏: its cells lead to games that the person chooses. */
  chosenGames: 198905,
  /** 画画时的灵感 */
  inspiration: 1207083,
}

export const categoryIds = {
  /** Above the built-in ways of thinking; old links name the place where they were before. */
  thinking: 122322,
  formerThinking: 178244,
  /** Above the tools that come from the agents' tenant. */
  agentTools: 106532,
  /** What people write for others to read. */
  writings: 144422,
  /** Above the roadmaps of projects. */
  roadmaps: 171028,
  /** Works on the square. */
  works: 181907,
  /** Topologies whose documents leave a structure text for their neighbours. */
  handOver: [198665, 198393],
  /** Kinds of thinking that the me tab leads to. */
  thinkingTypes: 132678,
  /** Notices of the home page. */
  notices: 135722,
  /** Short readings, and the category by which the article page finds their tenant. */
  readings: 107030,
  readingArticles: 106691,
  /** Above the readings that one takes into a document, and those of the study edition. */
  library: 86001,
  studyLibrary: 180615,
  /** Readings that go on, and those that have come to their end. */
  unfinished: 53669,
  finished: 53668,
  /** Where the search looks for texts to study before a catalogue has said it. */
  studyTexts: 117251,
  /** 六十四卦 */
  hexagrams: 134937,
  /** Words that sparks are struck with, nine to a dimension. */
  sparks: 142213,
  /** 灵感卡 */
  inspirationCards: 195752,
  /** 吉祥物 */
  mascots: 187515,
  /** Those that go with pictures one imagines. */
  imaginedMascots: 187415,
  /** 能量吉祥物, in several groups. */
  energyMascots: 187414,
  /** Talks about work that comes again and again. */
  routines: [107016, 107444],
  /** 博物馆藏品 */
  museum: 195860,
}

/** Articles that explain a game. */
export const helpIds = {
  games: 3900190,
  energy: 3904001,
  drawing: 3900195,
}

/** Categories that live on the common service. */
export const commonCategories = new Set([
  122322, 106532, 106693, 106691, 106690, 127545, 106692, 127555, 112392, 112393, 106689, 129339,
  105750, 120444, 105740, 130531, 134959, 140274, 140476, 180231, 135568,
])

/** What people hand in entries to. */
export const entryItems = {
  /** Mascots that they made. */
  mascots: 2266,
}

/** Where the doors of the three halls lead, beside the map of games. */
export const halls = { innovation: 135568, talent: 1403031 }
