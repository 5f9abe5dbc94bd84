import type { PushEvent, PushEvents } from '#shared'

/** The one global object that the shell gives to app pages; absent in a plain browser. */
export interface PageBridge {
	/** The address of the service for accounts and help pages, without a slash at the end. `undefined` if none runs. */
	webBaseUrl?: string
	channels: BridgeChannels
	fileUtils: {
		/** The path of a dropped or picked file; "" for a file that has none. */
		getPathForFile(file: File): Promise<string>
		readableUrl(url: string): string
	}
}

export type PushListener = (event: unknown, payload: unknown) => void

export interface BridgeChannels {
	on(channel: string, listener: PushListener): void
	off(channel: string, listener: PushListener): void
	addListener(channel: string, listener: PushListener): void
	removeListener(channel: string, listener: PushListener): void
	send(channel: string, ...values: unknown[]): void
	sendSync(channel: string, ...values: unknown[]): unknown
	invoke(channel: string, ...values: unknown[]): Promise<unknown>
}

declare global {
	var pageBridge: PageBridge | undefined
}

/** `undefined` when the page runs outside the app. */
export const getBridgeChannels = (): BridgeChannels | undefined => globalThis.pageBridge?.channels

/**
 * The address at which scripts can read a file of the app's own schemes, such as `vellora-asset:`. It is needed for
 * `fetch`, `import()`, downloads, and pictures with `crossOrigin = 'anonymous'` whose pixels are read. Never store it,
 * because it is only valid until the app closes.
 */
export const readableUrl = (url: string): string => globalThis.pageBridge?.fileUtils.readableUrl(url) ?? url

/** Calls one of the few channels that aren't procedures of `ipcClient`. Outside the app the answer is `undefined`. */
export const askMain = async <Answer>(channel: string, ...values: unknown[]): Promise<Answer> =>
	(await getBridgeChannels()?.invoke(channel, ...values)) as Answer

/** Hears a push event of the main process until the returned function is called. */
export function onPush<Event extends PushEvent>(
	event: Event,
	listener: (payload: PushEvents[Event]) => void,
): () => void {
	const channels = getBridgeChannels()
	if (!channels) return () => {}
	const heard: PushListener = (_event, payload) => listener(payload as PushEvents[Event])
	channels.on(event, heard)
	return () => channels.removeListener(event, heard)
}
