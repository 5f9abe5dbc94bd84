import { useSyncExternalStore } from 'react'

const colors = new Map<string, string>()
let colorsOf: string | undefined

/** A colour of the running theme, for what is painted on a drawing surface. Asking the page restyles all of it. */
export function readCssVar(name: string, fallback: string): string {
	if (colorsOf !== currentLook()) colors.clear()
	colorsOf = currentLook()
	const known = colors.get(name)
	if (known) return known
	const color = getComputedStyle(document.documentElement).getPropertyValue(name).trim() || fallback
	colors.set(name, color)
	return color
}

const currentLook = (): string => {
	const { documentElement } = document
	const { className, dataset } = documentElement
	return [className, dataset.themeChange, documentElement.getAttribute('style')].join()
}

const watchRoot = (changed: () => void) => {
	const observer = new MutationObserver(changed)
	observer.observe(document.documentElement, { attributeFilter: ['class', 'style', 'data-theme-change'] })
	return () => observer.disconnect()
}

/** Differs whenever the theme or the accent does: painted pictures don't follow the style sheet by themselves. */
export const useLook = (): string => useSyncExternalStore(watchRoot, currentLook)
