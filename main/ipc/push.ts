import { desktop } from '../core/desktop'

/** Sends a push event to the page of every open window, or of every one but the sender's. */
export function broadcast(channel: string, payload?: unknown, { except }: { except?: number } = {}): void {
	const shell = desktop()
	const pages = shell.windows.map((window) => window.id).filter((id) => id !== except)
	shell.documents.push(pages, channel, payload)
}

/** Awaits the change, tells every window, and gives the change's own result back. */
const notifying =
	(channel: string) =>
	async <Result>(change: Promise<Result>): Promise<Result> => {
		const result = await change
		broadcast(channel)
		return result
	}

export const notifyCanvasManifestChanged = notifying('canvas:activeChanged')
export const notifyProvidersChanged = notifying('providers:changed')
export const notifyProviderSessionsChanged = notifying('provider:sessions-changed')
