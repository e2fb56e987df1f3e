export interface PageVisibility {
  visible(): boolean
  /** Hears every change; answers how to stop. */
  onChange(listener: () => void): () => void
}

/** Whether the person sees this page. Outside of a page, they always do. */
export function pageVisibility(): PageVisibility {
  if (typeof document === 'undefined') {
    return { visible: () => true, onChange: () => () => undefined }
  }
  return {
    visible: () => document.visibilityState === 'visible',
    onChange(listener) {
      document.addEventListener('visibilitychange', listener)
      return () => document.removeEventListener('visibilitychange', listener)
    },
  }
}
