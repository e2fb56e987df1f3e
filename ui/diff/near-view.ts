/** Tells whether elements are near what the person sees, whatever scrolls around them. */
import { onBeforeUnmount, onMounted, readonly, ref, type Ref } from 'vue'

interface NearObserver {
  observer: IntersectionObserver
  listeners: WeakMap<Element, (isNear: boolean) => void>
}

/** One for each distance: thousands of observers would be slower than one with thousands of targets. */
const observers = new Map<number, NearObserver>()

function observerOf(distance: number): NearObserver {
  const known = observers.get(distance)
  if (known) return known
  const listeners: NearObserver['listeners'] = new WeakMap()
  const margin = `${distance}px 0px`
  const options: IntersectionObserverInit & { scrollMargin: string } = {
    rootMargin: margin,
    // The margin of the window alone ends at the edge of a list that scrolls inside it.
    scrollMargin: margin,
  }
  const observer = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting)
  }, options)
  const created = { observer, listeners }
  observers.set(distance, created)
  return created
}

/** Whether an element is at most `distance` pixels above or below what is in sight. */
export function useNearView(
  element: Readonly<Ref<Element | null>>,
  distance: number,
): Readonly<Ref<boolean>> {
  const isNear = ref(false)
  const { observer, listeners } = observerOf(distance)
  onMounted(() => {
    listeners.set(element.value!, (now) => {
      isNear.value = now
    })
    observer.observe(element.value!)
  })
  onBeforeUnmount(() => observer.unobserve(element.value!))
  return readonly(isNear)
}
