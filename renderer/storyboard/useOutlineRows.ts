/*
 * Indexes the records by id for `flattenOutlineRows` and keeps the rows until the storyboard's
 * data or the shown chapter changes.
 */
import { useMemo } from 'react'
import { flattenOutlineRows, type OutlineRow } from './outlineRows'
import type { Storyboard } from './useStoryboard'

/** The rows of the chapter that is shown. */
export function useOutlineRows({ records, roots, flat }: Storyboard, shown: number): OutlineRow[] {
	return useMemo(() => {
		const byId = new Map(records.map((record) => [record.id, record]))
		return flattenOutlineRows(roots, shown, flat, byId)
	}, [records, roots, flat, shown])
}
