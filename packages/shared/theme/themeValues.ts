/** The values that a theme may set. Everything else is refused, because the values go into a style sheet. */

export const THEME_COLOR_TOKENS = [
	'background',
	'foreground',
	'canvas',
	'card',
	'card-foreground',
	'popover',
	'popover-foreground',
	'elevated',
	'elevated-foreground',
	'primary',
	'primary-foreground',
	'secondary',
	'secondary-foreground',
	'muted',
	'muted-foreground',
	'accent',
	'accent-foreground',
	'destructive',
	'success',
	'success-foreground',
	'warning',
	'warning-foreground',
	'info',
	'info-foreground',
	'border',
	'input',
	'ring',
	'chart-1',
	'chart-2',
	'chart-3',
	'chart-4',
	'chart-5',
	'sidebar',
	'sidebar-foreground',
	'sidebar-primary',
	'sidebar-primary-foreground',
	'sidebar-accent',
	'sidebar-accent-foreground',
	'sidebar-border',
	'sidebar-ring',
	'halo-1',
	'halo-2',
	'halo-3',
	'halo-4',
	'halo-5',
	'shadow-color',
] as const
const THEME_COLOR_TOKEN_SET: ReadonlySet<string> = new Set(THEME_COLOR_TOKENS)

const RADIUS = { unit: 'length', max: 40 } as const
const BLUR = { unit: 'length', max: 60 } as const
const ALPHA = { unit: 'percent', max: 100 } as const

/** Lengths in px; every range starts at 0. */
const THEME_METRICS = {
	'radius-xs': RADIUS,
	'radius-sm': RADIUS,
	'radius-md': RADIUS,
	'radius-lg': RADIUS,
	'radius-xl': RADIUS,
	'radius-2xl': RADIUS,
	'surface-blur': BLUR,
	'surface-popover-blur': BLUR,
	'surface-card-alpha': ALPHA,
	'surface-popover-alpha': ALPHA,
} as const
export type ThemeMetricName = keyof typeof THEME_METRICS
export const THEME_METRIC_NAMES = Object.keys(THEME_METRICS) as ThemeMetricName[]
const THEME_METRIC_NAME_SET: ReadonlySet<string> = new Set(THEME_METRIC_NAMES)

const HEX_COLOR = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i
const COLOR_FUNCTION = /^(?:rgba?|hsla?|hwb|oklch|oklab|lch|lab|color)(\([\dA-Za-z .,%/()+-]*\))$/

export function isThemeColorValue(value: unknown): value is string {
	if (typeof value !== 'string') return false
	const text = value.trim()
	return text === 'transparent' || HEX_COLOR.test(text) || isOnePair(COLOR_FUNCTION.exec(text)?.[1])
}

/**
 * Whether the first bracket is closed by the last character. Otherwise the text could hold a second value, such as a
 * URL, or close a bracket of the style sheet.
 */
function isOnePair(text = ''): boolean {
	let open = 0
	for (const [at, character] of [...text].entries()) {
		if (character === '(') open++
		if (character === ')') open--
		if (open === 0) return at === text.length - 1
	}
	return false
}

/** The value in px or per cent. `undefined` if it is invalid or outside the metric's range. */
export function parseThemeMetric(name: ThemeMetricName, value: string): number | undefined {
	const { unit, max } = THEME_METRICS[name]
	const pattern = unit === 'percent' ? /^(\d{1,3}(?:\.\d+)?)(%)$/ : /^(\d+(?:\.\d+)?)(px|rem)$/
	const [, digits, suffix] = pattern.exec(value.trim()) ?? []
	if (!digits) return undefined
	const number = Number(digits) * (suffix === 'rem' ? 16 : 1)
	return number <= max ? number : undefined
}

/** The colours of a theme file that may go into a style sheet. */
export const keepThemeColors = (values: unknown): Record<string, string> =>
	keepValues(values, (name, value) => THEME_COLOR_TOKEN_SET.has(name) && isThemeColorValue(value))

export const keepThemeMetrics = (values: unknown): Record<string, string> =>
	keepValues(
		values,
		(name, value) => THEME_METRIC_NAME_SET.has(name) && parseThemeMetric(name as ThemeMetricName, value) !== undefined,
	)

function keepValues(values: unknown, isAllowed: (name: string, value: string) => boolean): Record<string, string> {
	const kept = Object.entries(values ?? {}).filter(
		([name, value]) => typeof value === 'string' && isAllowed(name, value),
	)
	return Object.fromEntries(kept.map(([name, value]) => [name, value.trim()]))
}
