/*
 * Keeps one undo and redo status for the whole module, and notifies its listeners when either flag
 * changes.
 */
import { useSyncExternalStore } from 'react'

export interface HistoryStatus {
	canUndo: boolean
	canRedo: boolean
}

let status: HistoryStatus = { canUndo: false, canRedo: false }
const listeners = new Set<() => void>()

/** Whether this page's canvas can undo and redo, for toolbars and plugins. */
export const historyStatus = {
	get: (): HistoryStatus => status,
	set(canUndo: boolean, canRedo: boolean): void {
		// React compares snapshots by identity, so `status` must stay the same object until a flag
		// really differs.
		if (canUndo === status.canUndo && canRedo === status.canRedo) return
		status = { canUndo, canRedo }
		for (const listener of listeners) listener()
	},
	on(listener: () => void): () => void {
		listeners.add(listener)
		return () => listeners.delete(listener)
	},
}

export const useHistoryStatus = (): HistoryStatus => useSyncExternalStore(historyStatus.on, historyStatus.get)
