/**
 * The words by which the interface names its icons, and the icon of the outline set that each one
 * draws. The icon data script reads these tables, so only icons that are named here are part of the
 * first screen.
 */

const SAME_IN_THE_SET = (
  'settings pin star history at corner-down-left palette keyboard frame filter list ' +
  'text-decrease text-increase server-off home spiral folder folder-user folder-lock inbox ' +
  'user-key lock key folder-plus folder-open file file-plus file-text trash archive ' +
  'chevron-right plus upload cloud-check cloud-upload cloud-off cloud-exclamation ' +
  'cloud-pause cloud-x credit-card download arrow-up minus refresh code bold italic ' +
  'list-numbers table row-insert-top row-insert-bottom column-insert-left ' +
  'column-insert-right row-remove column-remove table-row align-left align-center ' +
  'align-right link paperclip unlink restore eye eye-off dots-vertical copy cut select-all ' +
  'world browser external-link robot search chevron-down chevron-up check circle-check ' +
  'message-question grain sparkles calendar calendar-plus chevron-left clock microphone ' +
  'map-pin repeat tag label-important user users flag circle circle-dashed circle-x ' +
  'list-check mood-plus mood-smile message bell bell-off quote leaf coffee plane ' +
  'ball-football bulb heart activity-heartbeat gift'
).split(' ')

/** Icon of the set by the interface's own word for it. */
export const OUTLINE_ICONS: Readonly<Record<string, string>> = {
  ...Object.fromEntries(SAME_IN_THE_SET.map((name) => [name, name])),
  'stack-h': 'layout-columns',
  columns: 'layout-columns',
  'stack-v': 'layout-rows',
  grid: 'layout-grid',
  'grid-2x2': 'layout-grid',
  text: 'letter-t',
  image: 'photo',
  transparency: 'background',
  board: 'layout-board',
  kanban: 'layout-kanban',
  preview: 'device-desktop',
  server: 'server-2',
  component: 'components',
  shell: 'wallpaper',
  docs: 'folder',
  'folder-git-2': 'folder-code',
  'folder-move': 'folder-symlink',
  shortcut: 'layers-linked',
  rename: 'forms',
  edit: 'pencil',
  collapse: 'copy-minus',
  save: 'device-floppy',
  undo: 'arrow-back-up',
  redo: 'arrow-forward-up',
  'heading-1': 'h-1',
  'heading-2': 'h-2',
  'heading-3': 'h-3',
  'code-block': 'codeblock',
  diff: 'file-diff',
  terminal: 'terminal-2',
  split: 'columns-2',
  inspector: 'adjustments-horizontal',
  fields: 'list-details',
  steps: 'list-details',
  relations: 'affiliate',
  layout: 'layout-dashboard',
  sidebar: 'layout-sidebar',
  'sidebar-right': 'layout-sidebar-right',
  select: 'pointer',
  play: 'player-play',
  stop: 'player-stop',
  hand: 'hand-stop',
  fit: 'maximize',
  resize: 'arrows-diagonal',
  compact: 'arrows-diagonal-minimize-2',
  grip: 'grip-vertical',
  more: 'dots',
  menu: 'menu-2',
  sort: 'sort-descending',
  paste: 'clipboard',
  close: 'x',
  'circle-help': 'help-circle',
  alert: 'alert-circle',
  bases: 'tags-chevron-right',
  'circle-half': 'circle-half-2',
  'qr-code': 'qrcode',
}

/** Icons that are always drawn filled, by the interface's word. */
export const FILLED_ICONS: Readonly<Record<string, string>> = {
  verified: 'rosette-discount-check',
  'pin-filled': 'pin',
  'star-filled': 'star',
  'circle-check-filled': 'circle-check',
}

/**
 * Icons that people pick most and that must show before the whole set has loaded. All but `users`
 * have a filled form.
 */
export const PICKED_ICON_FALLBACKS = [
  'label-important',
  'tag',
  'user',
  'users',
  'file',
  'sparkles',
  'flag',
  'folder',
] as const
