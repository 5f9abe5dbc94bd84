/**
 * What each page has changed since its last save. It brings that itself in a moment, but at a logout all processes end at
 * once, and of a crash no page knows beforehand.
 */
const unsaved = new Map<string, (() => Promise<unknown>) | undefined>()

/** `write` is called if the page is gone before it saves, or holds something newer. */
export function holdUnsaved(page: string, gone: AbortSignal | undefined, write: () => Promise<unknown>): void {
	if (!unsaved.has(page)) gone?.addEventListener('abort', () => writeUnsaved(page))
	unsaved.set(page, write)
	if (gone?.aborted) writeUnsaved(page)
}

export function dropUnsaved(page: string | undefined): void {
	if (page && unsaved.has(page)) unsaved.set(page, undefined)
}

function writeUnsaved(page: string): void {
	const write = unsaved.get(page)
	unsaved.delete(page)
	write?.().catch((error) => console.error('[canvas] the last changes of a page could not be written:', error))
}
