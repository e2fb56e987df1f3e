/**
 * A dialog lies over the whole window, and the window hears no keys from it: one that its author forgot to
 * close would keep the person there for ever. So Escape closes it in the end, whatever the view makes of
 * it. All that is used later is taken here, before the view's own scripts can replace it.
 */
const { apply } = Reflect
const keyOf = Object.getOwnPropertyDescriptor(KeyboardEvent.prototype, 'key')!.get!

/** So often in a row; the first ones are the view's, for its menus and questions. */
const PRESSES = 5

export function keepWayBack(close: () => void): void {
  let pressed = 0
  const press = (event: Event) => {
    pressed = apply(keyOf, event, []) === 'Escape' ? pressed + 1 : 0
    if (pressed === PRESSES) close()
  }
  addEventListener('keydown', press, { capture: true })
}
