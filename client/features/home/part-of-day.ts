/** The part of the day by this device's clock; the evening lasts until five in the morning. */
export type PartOfDay = 'morning' | 'afternoon' | 'evening'

export function partOfDay(time: number): PartOfDay {
  const hour = new Date(time).getHours()
  if (hour >= 5 && hour < 12) return 'morning'
  return hour >= 12 && hour < 18 ? 'afternoon' : 'evening'
}
