/**
 * For each page, a function that writes its latest changes. Usually the page saves them itself a moment later, but a
 * crash or a logout may end it first.
 */
const unsaved = new Map<string, (() => Promise<unknown>) | undefined>()

/** `write` is called if the page ends before it saves or passes a newer `write`. */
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
