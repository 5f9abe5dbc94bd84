import type { QueryKey } from '@tanstack/react-query'
import { errorText } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { mainQueryClient } from '../core/answers'
import { hasOpenEdits, sendEdit } from './readAfterEdits'

/** The queries that edits have changed, by their key as JSON. They are read again once no edit is under way. */
const changed = new Map<string, QueryKey>()

/**
 * Stores an edit that the page already shows, and answers whether that worked. `queryKeys` are read again once no other
 * edit is still being stored.
 */
export async function storeEdit(queryKeys: QueryKey[], send: () => Promise<unknown>): Promise<boolean> {
	let isStored = true
	for (const queryKey of queryKeys) changed.set(JSON.stringify(queryKey), queryKey)
	try {
		await sendEdit(send)
	} catch (error) {
		isStored = false
		showToast(errorText(error), 'error')
	}
	if (hasOpenEdits()) return isStored
	for (const queryKey of changed.values()) void mainQueryClient.invalidateQueries({ queryKey })
	changed.clear()
	return isStored
}
