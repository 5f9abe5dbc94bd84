import { type Appearance, keepThemeColors, keepThemeMetrics } from '#shared'
import { parseJson, readStored, writeStored } from '../pageStorage'

/** The plugin theme that a page shows. */
export interface ActiveTheme {
	id: string
	appearance: Appearance
	colors: Record<string, string>
	metrics?: Record<string, string>
	/** `none` makes the page's background opaque. */
	vibrancy?: 'default' | 'none'
}

const STORAGE_KEY = 'vellora:theme-active'
const STYLE_ELEMENT_ID = 'app-theme-custom'

const escapeForString = (text: string): string =>
	text.replace(/["\\\n\r\f]/g, (character) => `\\${character.charCodeAt(0).toString(16)} `)

export function buildThemeCss({ id, appearance, colors, metrics = {}, vibrancy }: ActiveTheme): string {
	const values = [...Object.entries(colors), ...Object.entries(metrics)]
	return [
		`html[data-theme="${escapeForString(id)}"] {`,
		...values.map(([name, value]) => `\t--${name}: ${value};`),
		...(vibrancy === 'none' ? ['\tbackground-color: var(--background);'] : []),
		`\tcolor-scheme: ${appearance};`,
		'}',
	].join('\n')
}

export function applyCustomTheme(theme: ActiveTheme): void {
	document.documentElement.dataset.theme = theme.id
	let style = document.getElementById(STYLE_ELEMENT_ID)
	if (!style) {
		style = document.createElement('style')
		style.id = STYLE_ELEMENT_ID
		document.head.append(style)
	}
	const css = buildThemeCss(theme)
	if (style.textContent === css) return
	style.textContent = css
	markChange()
}

export function clearCustomTheme(): void {
	if (document.documentElement.dataset.theme === undefined) return
	delete document.documentElement.dataset.theme
	document.getElementById(STYLE_ELEMENT_ID)?.remove()
	markChange()
}

/** Tells code that draws with the theme's colours to draw again. An updated theme keeps its id, and so `data-theme`. */
function markChange(): void {
	const { dataset } = document.documentElement
	dataset.themeChange = String(Number(dataset.themeChange ?? 0) + 1)
}

export const storeActiveTheme = (theme?: ActiveTheme): void => writeStored(STORAGE_KEY, theme && JSON.stringify(theme))

/** The plugin theme that a window showed last. Its values go into a style sheet, so they are checked again. */
export function restoreActiveTheme(): ActiveTheme | undefined {
	const stored = parseJson(readStored(STORAGE_KEY)) as Partial<ActiveTheme> | null | undefined
	if (typeof stored?.id !== 'string') return undefined
	if (stored.appearance !== 'light' && stored.appearance !== 'dark') return undefined
	const colors = keepThemeColors(stored.colors)
	if (Object.keys(colors).length === 0) return undefined
	const metrics = keepThemeMetrics(stored.metrics)
	return {
		id: stored.id,
		appearance: stored.appearance,
		colors,
		...(Object.keys(metrics).length > 0 && { metrics }),
		...(stored.vibrancy === 'none' && { vibrancy: 'none' }),
	}
}
