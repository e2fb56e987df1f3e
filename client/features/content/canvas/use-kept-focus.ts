import { type Ref, watch } from 'vue'

/** A control that is disabled for a while loses the focus. It has it back afterwards, and the keys go on. */
export function useKeptFocus(disabled: Readonly<Ref<boolean>>, within: () => HTMLElement | null) {
  let held: HTMLElement | undefined
  const hold = () => {
    const { activeElement } = document
    const isHere = activeElement instanceof HTMLElement && within()?.contains(activeElement)
    held = isHere ? activeElement : undefined
  }
  watch(disabled, (isOn) => isOn && hold(), { flush: 'sync' })
  watch(
    disabled,
    (isOn) => {
      if (!isOn && document.activeElement === document.body) held?.focus({ preventScroll: true })
    },
    { flush: 'post' },
  )
}
