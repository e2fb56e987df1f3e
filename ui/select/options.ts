/** What a select offers. */
export interface EditorSelectOption {
  value: string
  label: string
  /** The heading that this option stands under, together with its neighbours of the same group. */
  group?: string
  disabled?: boolean
  /** The leading picture: the first of these that is present. */
  avatar?: { name: string; src?: string | null }
  icon?: string
  image?: { src: string; monochrome?: boolean }
  /** A short muted text after the label. */
  suffix?: string
}

export function hasPicture({ avatar, icon, image }: EditorSelectOption): boolean {
  return Boolean(avatar || icon || image)
}
