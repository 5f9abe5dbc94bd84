import { useSyncExternalStore } from 'react'

const colors = new Map<string, string>()
let colorsOf: string | undefined

/**
 * Reads a colour of the theme, for painting on a `<canvas>`. Colours are cached, because reading one can make the
 * browser restyle the whole page.
 */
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

/**
 * Returns another string whenever the theme or the accent colour changes. A `<canvas>` doesn't follow the style sheet,
 * so components that paint one use this to paint it again.
 */
export const useLook = (): string => useSyncExternalStore(watchRoot, currentLook)
