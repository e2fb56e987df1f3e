/** The diagram that a card draws: its picture, and the nodes in it as soon as they can be read. */
import { errorMessage } from '@zarvo/modules/errors'
import { createMermaidScene, type MermaidScene } from '@zarvo/modules/mermaid'
import { ref, shallowRef } from 'vue'

export function useDrawing(source: () => string) {
  const scene = shallowRef<MermaidScene>()
  const error = ref('')
  /** The picture has no nodes that could be chosen. */
  const isFlat = ref(false)
  let picture: SVGSVGElement | undefined

  function replace(next?: SVGSVGElement, message = ''): void {
    picture = next
    scene.value = undefined
    error.value = message
  }

  async function read(): Promise<void> {
    const root = picture
    // One that is drawn without a size is read once it has one.
    if (!root?.parentElement?.clientWidth || isFlat.value) return
    try {
      const found = await createMermaidScene(root, source())
      if (root !== picture) return
      scene.value = found
      isFlat.value = !found
      found?.root.setAttribute('role', 'group')
    } catch (failure) {
      if (root === picture) replace(undefined, errorMessage(failure))
    }
  }

  return {
    scene,
    error,
    isFlat,
    read,
    draw(root: SVGSVGElement): void {
      replace(root)
      isFlat.value = false
      void read()
    },
    fail: (message: string) => replace(undefined, message),
    forget: () => replace(),
  }
}
