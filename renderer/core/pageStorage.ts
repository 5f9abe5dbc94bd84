/** The storage that all windows share. It may be missing or full: then choices last as long as the page. */

export function readStored(key: string): string | null {
	try {
		return localStorage.getItem(key)
	} catch {
		return null
	}
}

/** `undefined` removes the entry. */
export function writeStored(key: string, value: string | undefined): void {
	try {
		if (value === undefined) localStorage.removeItem(key)
		else localStorage.setItem(key, value)
	} catch {
		// The choice still holds in this page.
	}
}

export function parseJson(text: string | null): unknown {
	try {
		return text === null ? undefined : JSON.parse(text)
	} catch {
		return undefined
	}
}
