/**
 * Notes what is selected in the text that is being edited. The browser gives the text only its focus
 * back when a dialog closes; call the result right after, and typing goes on where it was.
 */
export function keepCaret(): () => void {
  const text = document.activeElement
  const selection = getSelection()
  if (!(text instanceof HTMLElement && text.isContentEditable) || !selection?.focusNode)
    return () => {}
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection
  return () => {
    // Somebody else may have changed the line meanwhile, or the text is closed.
    const isThere = document.activeElement === text && text.contains(anchorNode)
    if (!isThere || !anchorNode || !text.contains(focusNode)) return
    const within = (node: Node, offset: number) =>
      Math.min(
        offset,
        node.nodeType === Node.TEXT_NODE ? node.textContent!.length : node.childNodes.length,
      )
    selection.setBaseAndExtent(
      anchorNode,
      within(anchorNode, anchorOffset),
      focusNode,
      within(focusNode, focusOffset),
    )
  }
}
