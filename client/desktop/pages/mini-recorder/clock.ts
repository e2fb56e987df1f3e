/** Elapsed time in figures: 0:07, 12:05, 1:00:00. */
export function elapsedText(milliseconds: number): string {
  // A negative time counts as 0:00. For example, 3,725,000 ms are 3725 seconds: 1 hour, 2 minutes
  // and 5 seconds, shown as 1:02:05.
  const seconds = Math.max(0, Math.floor(milliseconds / 1000))
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor(seconds / 60) % 60
  const pair = (value: number) => String(value).padStart(2, '0')
  return hours > 0
    ? `${hours}:${pair(minutes)}:${pair(seconds % 60)}`
    : `${minutes}:${pair(seconds % 60)}`
}
