export interface ActivityItem {
  /** Unique in its bar. */
  id: string
  title: string
  icon?: string
  /** Path data on a 24 by 24 grid, drawn in place of a named icon. */
  iconPath?: string
  /** How much is unread. */
  badge?: number
  /** Stands at the bottom, where it can be neither hidden nor moved. */
  footer?: boolean
  /** The id of the panel that the item opens. */
  controls?: string
}
