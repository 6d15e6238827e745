/** Takes the title and the body from an answer "#### title #### body"; what else it says is dropped. */
export function splitScript(answer: string) {
  const [, title = '', body = ''] = answer.replace(/[{}]/g, '').split('####')
  return { biaoti: title.trim(), jilu: body.trim() }
}
