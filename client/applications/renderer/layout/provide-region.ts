import { onScopeDispose, watch } from 'vue'
import { useServices, type Services } from '../services/index.ts'

type Regions = Services['regions']

/** Hands in what the caller draws as a region of the window, for as long as it is mounted. */
export function provideRegion<Name extends keyof Regions>(
  name: Name,
  mounted: () => Regions[Name] | null,
): void {
  const { regions } = useServices()
  const provide = (region?: Regions[Name]) => void (regions[name] = region)
  watch(mounted, (region) => provide(region ?? undefined), { immediate: true, flush: 'sync' })
  onScopeDispose(provide)
}
