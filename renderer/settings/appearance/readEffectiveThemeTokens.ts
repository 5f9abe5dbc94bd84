import {
	type Appearance,
	isThemeColorValue,
	parseThemeMetric,
	THEME_COLOR_TOKENS,
	THEME_METRIC_NAMES,
	type ThemeMetricName,
} from '#shared'

/** The look that the page has right now, in the values of a theme: the accent is among them. */
export function readEffectiveThemeTokens(appearance: Appearance) {
	const style = getComputedStyle(document.documentElement)
	const read = <Name extends string>(names: readonly Name[], isUsable: (value: string, name: Name) => boolean) =>
		Object.fromEntries(
			names
				.map((name) => [name, style.getPropertyValue(`--${name}`).trim()] as const)
				.filter(([name, value]) => isUsable(value, name)),
		)
	return {
		appearance,
		colors: read(THEME_COLOR_TOKENS, isThemeColorValue),
		metrics: read(THEME_METRIC_NAMES, (value, name: ThemeMetricName) => parseThemeMetric(name, value) !== undefined),
	}
}
