/*
 * Keeps a list of upload rows in step with the events of one subscription, which lasts while the
 * component is mounted. Events of an upload go through `withEvent`, which adds a row for a queued
 * upload and otherwise changes the row it finds. The end of a batch changes no row and only calls
 * `onBatchEnd`.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { TransferEvent } from '#shared'
import { ipcClient } from '../../core/ipcClient'

export interface TransferRecord {
	uploadId: string
	name: string
	loaded: number
	total: number
	status: 'queued' | 'uploading' | 'done' | 'error' | 'cancelled'
	/** Why the upload failed, or why it is interrupted. */
	message?: string
}

/** How long the row of a finished or cancelled upload stays. */
const TRANSFER_LINGER_MS = 4000

export const isActive = ({ status }: TransferRecord): boolean => status === 'queued' || status === 'uploading'

/** The uploads of all windows, except those that had ended before this component was mounted. */
export function useTransfers(onBatchEnd: () => void) {
	const [transfers, setTransfers] = useState<readonly TransferRecord[]>([])
	// The effect subscribes only once, so it reaches the newest callback through this ref.
	const latest = useRef(onBatchEnd)
	latest.current = onBatchEnd

	useEffect(() => {
		const timers = new Map<string, ReturnType<typeof setTimeout>>()
		const stop = ipcClient.storage.transfers.subscribe((event) => {
			if (event.kind === 'batch-done') {
				latest.current()
				return
			}
			setTransfers((rows) => withEvent(rows, event))
			// Failed uploads get no timer, so their message stays until `clearFinished` removes
			// the row.
			if (event.kind !== 'done' && event.kind !== 'cancelled') return
			const { uploadId } = event
			// If an upload ends or is cancelled twice, the wait starts again, and no older timer
			// removes the row early.
			clearTimeout(timers.get(uploadId))
			const leave = () => setTransfers((rows) => rows.filter((row) => row.uploadId !== uploadId))
			timers.set(uploadId, setTimeout(leave, TRANSFER_LINGER_MS))
		})
		return () => {
			stop()
			for (const timer of timers.values()) clearTimeout(timer)
		}
	}, [])

	return {
		transfers,
		active: transfers.filter(isActive).length,
		cancel: useCallback(
			(uploadId: string) => void ipcClient.storage.cancelTransfer.invoke(uploadId).catch(() => {}),
			[],
		),
		clearFinished: useCallback(() => setTransfers((rows) => rows.filter(isActive)), []),
	}
}

type RowEvent = Exclude<TransferEvent, { kind: 'batch-done' }>

export function withEvent(rows: readonly TransferRecord[], event: RowEvent): readonly TransferRecord[] {
	const { uploadId } = event
	const index = rows.findIndex((row) => row.uploadId === uploadId)
	if (event.kind === 'queued') {
		const { name, total } = event
		const row: TransferRecord = { uploadId, name, total, loaded: 0, status: 'queued' }
		// An upload that is queued again starts over in its old place instead of getting a second
		// row.
		return index < 0 ? [...rows, row] : rows.with(index, row)
	}
	const row = rows[index]
	// For an unknown id `index` is -1 and `row` is `undefined`. The same array is then returned,
	// so React sees no change.
	return row ? rows.with(index, { ...row, ...changeOf(event, row) }) : rows
}

function changeOf(event: Exclude<RowEvent, { kind: 'queued' }>, { total }: TransferRecord): Partial<TransferRecord> {
	switch (event.kind) {
		case 'progress':
			// Without an outage `message` becomes `undefined`, which wipes the text of an earlier
			// one.
			return { loaded: event.loaded, total: event.total, status: 'uploading', message: event.outage }
		case 'done':
			// Fills the bar from the row's own total, even if the last progress event stopped
			// short of it.
			return { loaded: total, status: 'done', message: undefined }
		case 'error':
			// Leaves `loaded` alone, so the bar stays where the upload failed.
			return { status: 'error', message: event.message }
		case 'cancelled':
			return { status: 'cancelled', message: undefined }
	}
}
