/*
 * Lists the steps of the guided tour for each view of a spiral, as a mark, a tip and the words on
 * the button. The order in a list is the order of its steps, and a mark may come twice in a row to
 * say two things about one spot, as in `grid`.
 */
import type { GuideStep } from '@/ui/GuideTour.vue'

const NEXT = '下一步'
/**
 * Not only for the last step: in `edit` both 'step4' and 'stephelp' carry it.
 */
const END = '完成'
/**
 * Takes bare triples, so their order matters: swapping mark and tip would still pass the type
 * check, since all three are strings.
 */
const steps = (...list: [string, string, string][]): GuideStep[] =>
  list.map(([mark, tip, button]) => ({ mark, tip, button }))

/** What the guide says in each view of a spiral. */
export const guides = {
  edit: steps(
    ['step1', '第1步，流水说（可跳过）', NEXT],
    ['step2', '第2步，编织螺旋。首先填写主题词，再长按，编织螺旋', NEXT],
    ['step3', '第3步，设置螺旋周期。如3天', NEXT],
    ['step4', '第4步，启动螺旋。分享给需要陪伴的人，开始螺旋成长', END],
    ['stephelp', '不懂不会点我', END],
  ),
  run: steps(
    ['steprun00', '点击进入螺旋', END],
    ['stepmusic', '开关背景音乐', END],
    ['stephelp', '不懂不会点我', END],
  ),
  petal: steps(
    ['steprun10', '第1步，开始执行', NEXT],
    ['steprun11', '第2步，填写变化记录表', NEXT],
    ['steprun12', '第3步，执行下步操作', END],
    ['steprun13', '返回螺旋主页（可选）', END],
  ),
  stage: steps(['steprun21', '查看当前完成进度', END], ['steprun22', '查看成长中的变化记录', END]),
  grid: steps(
    ['step1', '流水说（可跳过）', NEXT],
    ['stepguorizi11', '在九宫格里，顺序填写主题，主题1', NEXT],
    ['stepguorizi11', '长按，编织螺旋1', NEXT],
    ['stepguorizi12', '填写主题2', NEXT],
    ['stepguorizi12', '长按，编织螺旋2', NEXT],
    ['stepguorizi13', '填写主题3', NEXT],
    ['stepguorizi13', '长按，编织螺旋3', NEXT],
    ['stepguorizi14', '依次完成主题填写和编织螺旋', NEXT],
    ['stepguorizi15', '进入deruz', END],
    ['stephelp', '不懂不会点我', END],
  ),
  gridRings: steps(['step4', '启动螺旋。分享给需要陪伴的人，开始螺旋成长', END]),
}
