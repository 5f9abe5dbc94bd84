import type { QueryKey } from '@tanstack/react-query'
import { errorText } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { mainQueryClient } from '../core/answers'
import { hasOpenEdits, sendEdit } from './unlessEdited'

/** What edits have changed since the main process was read last. */
const changed = new Map<string, QueryKey>()

/**
 * Sends what the page shows already, and answers whether it is stored. What the main process has made of it is read once the
 * last of all edits has been answered.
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
