import { useSyncExternalStore } from 'react'

/** A colour of the running theme, for what is painted on a drawing surface. */
export const readCssVar = (name: string, fallback: string): string =>
	getComputedStyle(document.documentElement).getPropertyValue(name).trim() || fallback

const watchRoot = (changed: () => void) => {
	const observer = new MutationObserver(changed)
	observer.observe(document.documentElement, { attributeFilter: ['class', 'style'] })
	return () => observer.disconnect()
}

/** Differs whenever the theme or the accent does: painted pictures don't follow the style sheet by themselves. */
export const useLook = (): string =>
	useSyncExternalStore(
		watchRoot,
		() => document.documentElement.className + document.documentElement.getAttribute('style'),
	)
