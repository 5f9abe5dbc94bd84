export type * from './canvas/board'
export { cn, newUuid } from './utils'
