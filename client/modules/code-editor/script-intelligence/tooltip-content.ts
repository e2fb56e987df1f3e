import type { TooltipView } from '@codemirror/view'

/** What the code tools say, as they wrote it. */
export function tooltipContent(text: string): TooltipView {
  const dom = document.createElement('pre')
  dom.className = 'cm-type-info'
  dom.setAttribute('role', 'tooltip')
  dom.textContent = text
  return { dom }
}
