import { formatNumber } from '@zarvo/ui/format'

const KIB = 1024
const MIB = KIB * KIB

/** A file's size in the unit that suits it. */
export function fileSize(bytes: number, locale: string): string {
  if (bytes < KIB) return `${bytes} B`
  const [size, unit] = bytes < MIB ? [bytes / KIB, 'KB'] : [bytes / MIB, 'MB']
  const digits = { minimumFractionDigits: 1, maximumFractionDigits: 1, useGrouping: false }
  return `${formatNumber(locale, size, digits)} ${unit}`
}
