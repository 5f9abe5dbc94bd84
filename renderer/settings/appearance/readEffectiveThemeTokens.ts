import { type Appearance, keepThemeColors, keepThemeMetrics, THEME_COLOR_TOKENS, THEME_METRIC_NAMES } from '#shared'

/** Reads the colours and sizes that the page has now, including the accent colour, as values of a theme. */
export function readEffectiveThemeTokens(appearance: Appearance) {
	const style = getComputedStyle(document.documentElement)
	const read = (names: readonly string[]) =>
		Object.fromEntries(names.map((name) => [name, style.getPropertyValue(`--${name}`)]))
	return {
		appearance,
		colors: keepThemeColors(read(THEME_COLOR_TOKENS)),
		metrics: keepThemeMetrics(read(THEME_METRIC_NAMES)),
	}
}
