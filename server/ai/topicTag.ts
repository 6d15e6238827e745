/** The tags of the short readings, each with words by which a topic is told to belong to it. */
const tags: Record<string, string> = {
  情绪管理: '情绪 生气 愤怒 焦虑 难过 烦躁 发火 压抑 委屈',
  时间管理: '时间 拖延 效率 日程 早起 熬夜 计划 忙',
  财务管理: '财务 理财 存钱 预算 记账 投资 消费',
  职业规划: '职业 工作 求职 面试 跳槽 辞职 转行 升职 简历',
  经济压力: '房贷 负债 欠钱 收入 缺钱 经济',
  孩子教育: '孩子 教育 作业 辅导 学校 老师 育儿',
  青春期: '青春期 叛逆 少年 早恋',
  家庭: '家庭 父母 妈妈 爸爸 婚姻 夫妻 家人 婆媳',
  沟通: '沟通 表达 说话 吵架 倾听 误会',
  人际关系: '人际 朋友 同事 关系 社交 邻居',
  企业管理: '企业 管理 团队 员工 公司 领导',
  创业: '创业 开店 项目 合伙',
  创新文化: '文化 传统 艺术',
  创新: '创新 创意 点子 发明',
  卓越: '卓越 优秀 极致 精进',
  健康: '健康 身体 运动 减肥 睡眠 饮食 锻炼',
  心理: '心理 自卑 孤独 安全感 内耗',
  修行: '修行 禅 静心 冥想 放下',
  兴趣: '兴趣 爱好 读书 音乐 画画 旅行',
  社会观察: '社会 新闻 现象 热点',
  时代: '时代 未来 科技 变化 人工智能',
  生活琐事: '生活 家务 收纳 做饭 买菜 搬家',
  个人成长: '成长 学习 习惯 目标 自律',
}

/** The one tag that fits a topic best: its own name counts most, then the words found. */
export function topicTag(topic: string): string {
  let best = { tag: '个人成长', points: 0 }
  for (const [tag, words] of Object.entries(tags)) {
    const found = words.split(' ').filter((word) => topic.includes(word)).length
    const points = found + (topic.includes(tag) ? 10 : 0)
    if (points > best.points) best = { tag, points }
  }
  return best.tag
}
