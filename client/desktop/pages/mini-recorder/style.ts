/**
 * Styles the recording pill; the page's script puts this text into a style element. The bars rest
 * at a scale of 0.15, the lowest that the script sets, and the transition smooths the steps
 * between levels. `data-quiet` turns them from green to red. `touch-action: none` keeps the
 * browser from claiming a touch drag for panning, which would cancel the pointer.
 */
export const style = `
  * { box-sizing: border-box; margin: 0; }
  html, body { height: 100%; overflow: hidden; background: transparent; user-select: none; }
  body { display: grid; place-items: center; }
  button {
    display: flex; align-items: center; gap: 8px;
    width: 108px; height: 32px; padding: 0 12px;
    border: 1px solid rgb(255 255 255 / 12%); border-radius: 16px;
    background: rgb(24 24 24 / 96%); color: #fff;
    font: 500 12px/1 'Inter Variable', system-ui, sans-serif;
    cursor: default; outline: none; touch-action: none;
  }
  button:hover { background: rgb(40 40 40 / 96%); }
  svg { flex: none; width: 14px; height: 14px; fill: currentColor; opacity: 0.85; }
  .bars { display: flex; align-items: center; gap: 2px; height: 14px; color: #46a758; }
  .bars[data-quiet] { color: #e5484d; }
  .bars i {
    width: 2px; height: 100%; border-radius: 1px; background: currentColor;
    transform: scaleY(0.15); transition: transform 0.3s, background-color 0.3s;
  }
  time { flex: 1; text-align: right; font-variant-numeric: tabular-nums; }
  @media (prefers-reduced-motion: reduce) { .bars i { transition: none; } }
`
