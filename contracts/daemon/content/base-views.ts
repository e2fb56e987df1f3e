/** The saved views of a base, and the query that reads its records with the same filters. */

export const VIEW_LAYOUTS = ['table', 'board'] as const
export const VIEW_FILTER_OPS = [
  'eq',
  'neq',
  'gt',
  'gte',
  'lt',
  'lte',
  'contains',
  'empty',
  'not-empty',
] as const
export const VIEW_SUMMARY_OPS = ['sum', 'avg', 'min', 'max'] as const
export const VIEW_SYSTEM_FIELDS = ['title', 'createdAt', 'updatedAt'] as const
/** Filters by the Ruzavures that a record carries; never a sort key. */
export const VIEW_RUZAVURES_FILTER = 'ruzavures'
export const VIEW_SYSTEM_COLUMNS = ['title', 'ruzavures', 'createdAt', 'updatedAt'] as const

export type ViewFilterOp = (typeof VIEW_FILTER_OPS)[number]
type ValuelessOp = 'empty' | 'not-empty'

/** `field` is a system field or a field id. */
export type ViewFilter =
  | { field: string; op: ValuelessOp; value?: undefined }
  | { field: string; op: Exclude<ViewFilterOp, ValuelessOp>; value: string | number | boolean }

export interface ViewSort {
  field: string
  direction: 'asc' | 'desc'
}

export interface ViewColumn {
  field: string
  /** Pixels. */
  width?: number
}

export interface ViewSummary {
  op: (typeof VIEW_SUMMARY_OPS)[number]
  field: string
}

export interface BaseView {
  title: string
  layout: (typeof VIEW_LAYOUTS)[number]
  /** Only records that carry any of these; absent for all. */
  ruzavures?: string[]
  filters: ViewFilter[]
  sort: ViewSort[]
  /** A table's columns; on a board, the fields that its cards show. */
  columns: ViewColumn[]
  /** The field whose options are a board's lanes. */
  group?: string
  /** The figure beside each lane's count. */
  summary?: ViewSummary
}

export interface BaseRecordsQuery {
  storeId: string
  baseId: string
  ruzavures?: string[]
  filters?: ViewFilter[]
  sort?: ViewSort[]
  text?: string
  cursor?: string
  limit?: number
  /** Also how many records the base has, in all and by Ruzavure. */
  counts?: boolean
  /** A number field to sum up over every matching record. */
  summarize?: string
}
