import type { Push } from '#shared'
import { desktop } from '../core/desktop'
import type { IPC_CHANNEL_ALLOWLIST } from './channels'

/** Sends a push event to one page. */
export function pushTo(pageId: number, ...[event, payload]: Push): void {
	push([pageId], event, payload)
}

/** Sends a push event to the page of every open window, or of every one but the sender's. */
export function broadcast(...[event, payload, { except } = {}]: [...Push, options?: { except?: number }]): void {
	const open = desktop().windows.map((window) => window.id)
	const pages = open.filter((id) => id !== except)
	push(pages, event, payload)
}

/** Only events of the allowlist compile here, because others would reach no page. */
function push(pageIds: number[], event: (typeof IPC_CHANNEL_ALLOWLIST)['event'][number], payload: unknown): void {
	desktop().documents.push(pageIds, event, payload)
}

/** Awaits the change, tells every window, and gives the change's own result back. */
const notifying =
	(event: 'canvas:activeChanged' | 'providers:changed' | 'storage:changed' | 'styles:changed') =>
	async <Result>(change: Promise<Result>): Promise<Result> => {
		const result = await change
		broadcast(event)
		return result
	}

export const notifyCanvasManifestChanged = notifying('canvas:activeChanged')
export const notifyProvidersChanged = notifying('providers:changed')
export const notifyStorageChanged = notifying('storage:changed')
export const notifyStylesChanged = notifying('styles:changed')
