/**
 * A text field laid exactly over one cell of a previewed table. It edits a cell without opening the
 * table's source, and knows nothing of Markdown: reading and writing cells is its owner's.
 */

export interface CellPosition {
  /** The key of the table's first line. */
  table: string
  /** The header is row 0, and the body follows. */
  row: number
  column: number
}

export interface CellOperations {
  /** The positioned element that the field is laid into. */
  host: HTMLElement
  /** The cell on the screen, while its table shows as a preview. */
  cell(position: CellPosition): HTMLElement | undefined
  read(position: CellPosition): { text: string; rows: number; columns: number } | undefined
  write(position: CellPosition, text: string): void
  /** Removes the last row of a table if it is empty. */
  trim(position: CellPosition): void
  /** Opens the table's source with the caret in the cell. */
  reveal(position: CellPosition): void
  label(position: CellPosition): string
  save?(): void
}

export interface CellField {
  readonly editing: CellPosition | undefined
  open(position: CellPosition): void
  /** Keeps the field over its cell; called whenever the document was drawn again. */
  place(): void
  destroy(): void
}

export function tableCellEditor(operations: CellOperations): CellField {
  const { host } = operations
  const events = new AbortController()
  let field: HTMLTextAreaElement | undefined
  let editing: CellPosition | undefined
  /** The text as it was last written or offered. */
  let written = ''
  /** A row that the field appended, which goes again if it stays empty. */
  let added: CellPosition | undefined
  let isTakingFocus = false

  function createField(): HTMLTextAreaElement {
    const created = document.createElement('textarea')
    created.className = 'md-cell-editor'
    created.spellcheck = true
    created.hidden = true
    created.addEventListener('keydown', pressed)
    created.addEventListener('blur', () => {
      if (!isTakingFocus) close(true)
    })
    host.append(created)
    return created
  }

  function open(position: CellPosition): void {
    if (editing) commit()
    const content = operations.read(position)
    const cell = operations.cell(position)
    if (!content || !cell) return close(false)
    editing = position
    written = content.text
    field ??= createField()
    field.value = written
    field.ariaLabel = operations.label(position)
    field.hidden = false
    cell.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    place()
    isTakingFocus = true
    field.focus({ preventScroll: true })
    isTakingFocus = false
    field.setSelectionRange(written.length, written.length)
  }

  function commit(): void {
    if (!field || !editing || field.value === written) return
    written = field.value
    operations.write(editing, written)
  }

  function close(isCommitting: boolean): void {
    const left = editing
    if (!field || !left) return
    if (isCommitting) commit()
    editing = undefined
    field.hidden = true
    if (added && isSameRow(added, left)) trimAdded()
  }

  function trimAdded(): void {
    const row = added
    added = undefined
    if (row) operations.trim(row)
  }

  function place(): void {
    if (!field || !editing) return
    const cell = operations.cell(editing)
    if (!cell) return close(false)
    const outer = host.getBoundingClientRect()
    const inner = cell.getBoundingClientRect()
    // A host that is zoomed measures itself in its own pixels.
    const scaleX = host.offsetWidth ? outer.width / host.offsetWidth : 1
    const scaleY = host.offsetHeight ? outer.height / host.offsetHeight : 1
    const { font, padding, textAlign } = getComputedStyle(cell)
    Object.assign(field.style, {
      left: `${(inner.left - outer.left) / scaleX + host.scrollLeft - host.clientLeft}px`,
      top: `${(inner.top - outer.top) / scaleY + host.scrollTop - host.clientTop}px`,
      // It covers the cell, and grows when more is typed than the cell has room for.
      minWidth: `${inner.width / scaleX}px`,
      minHeight: `${inner.height / scaleY}px`,
      font,
      padding,
      textAlign,
    })
  }

  function move(rows: number, columns: number, canAdd: boolean): void {
    if (!editing) return
    commit()
    const table = operations.read(editing)
    if (!table) return close(false)
    const from = editing
    const to = { ...from, column: from.column + columns }
    if (to.column >= table.columns) [to.row, to.column] = [to.row + 1, 0]
    else if (to.column < 0) [to.row, to.column] = [to.row - 1, table.columns - 1]
    to.row += rows
    if (to.row < 0) return
    if (to.row >= table.rows) {
      if (!canAdd) return
      operations.write(to, '')
      added = to
    } else if (added && isSameRow(added, from) && !isSameRow(to, from)) {
      trimAdded()
    }
    open(to)
  }

  function pressed(event: KeyboardEvent): void {
    if (event.isComposing) return
    const { key, shiftKey, altKey } = event
    const isCommand = event.ctrlKey || event.metaKey
    const action = isCommand || altKey ? undefined : keyAction(key, shiftKey)
    const isSave = isCommand && !altKey && key.toLowerCase() === 's'
    if (!action && !isSave) return
    event.preventDefault()
    event.stopPropagation()
    if (action) return action()
    commit()
    operations.save?.()
  }

  function keyAction(key: string, isBack: boolean): (() => void) | undefined {
    switch (key) {
      case 'Enter':
        return () => move(isBack ? -1 : 1, 0, true)
      case 'Tab':
        return () => move(0, isBack ? -1 : 1, true)
      case 'ArrowUp':
        return isBack ? undefined : () => move(-1, 0, false)
      case 'ArrowDown':
        return isBack ? undefined : () => move(1, 0, false)
      case 'Escape':
        return leaveForSource
      default:
        return undefined
    }
  }

  function leaveForSource(): void {
    const position = editing
    close(false)
    if (position) operations.reveal(position)
  }

  // A scroll inside the host, such as a wide table's own, moves the cell below the field.
  host.addEventListener('scroll', place, { capture: true, passive: true, signal: events.signal })
  const resizes = new ResizeObserver(place)
  resizes.observe(host)

  return {
    get editing() {
      return editing
    },
    open,
    place,
    destroy() {
      events.abort()
      resizes.disconnect()
      editing = undefined
      field?.remove()
    },
  }
}

function isSameRow(one: CellPosition, other: CellPosition): boolean {
  return one.table === other.table && one.row === other.row
}
