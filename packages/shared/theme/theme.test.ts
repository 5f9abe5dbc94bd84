/*
 * Checks how colours are read and compared, and what theme preferences, theme colours and theme
 * metrics may contain. The tables put inputs from both sides of a rule next to each other. A
 * refusal shows as `null`, `false` or `undefined`, because these functions report bad input by
 * their result and don't throw.
 */
import { expect, test } from 'vitest'
import {
	contrastGrade,
	contrastRatio,
	isThemeColorValue,
	isThemePrefs,
	parseCssColor,
	parseThemeMetric,
	type ThemeMetricName,
} from '#shared'

test.each<[string, number[] | null]>([
	[' #ABC ', [170, 187, 204]],
	['#abcd', [170, 187, 204]],
	['#abcdef80', [171, 205, 239]],
	['#abcde', null],
	['transparent', [0, 0, 0]],
	['red', null],
	['constructor', null],
	['rgb(300, -5, 12.6)', [255, 0, 13]],
	['rgba(10 20 30 / 50%)', [10, 20, 30]],
	['rgb(10% 20% 30%)', null],
	['rgb(1, 2, x)', null],
	['oklch(1 0 0)', [255, 255, 255]],
	['oklch(0% 0 0)', [0, 0, 0]],
	['oklch(0.628 0.2577 29.23 / 0.5)', [255, 0, 0]],
	['oklch(0.5 0.1 20deg)', null],
	['hsl(0 0% 0%)', null],
])('the colour %s', (text, channels) => {
	// An unreadable colour stays `null` here, so one assertion covers both outcomes.
	const color = parseCssColor(text)
	expect(color && [color.r, color.g, color.b]).toEqual(channels)
})

test('contrast is the same in either order and graded at 4.5 and 7', () => {
	expect(contrastRatio('#fff', 'black')).toBeCloseTo(21)
	expect(contrastRatio('black', '#fff')).toBeCloseTo(21)
	expect(contrastRatio('black', 'red')).toBeNull()
	expect([4.49, 4.5, 7].map(contrastGrade)).toEqual(['low', 'AA', 'AAA'])
})

test('preferences need a known mode and two theme ids', () => {
	const prefs = { mode: 'auto', lightTheme: 'a', darkTheme: 'b' }
	expect(isThemePrefs(prefs)).toBe(true)
	for (const wrong of [null, { ...prefs, darkTheme: '' }, { ...prefs, mode: 'dim' }])
		expect(isThemePrefs(wrong)).toBe(false)
})

// The first bracket must close at the very end: `rgb(0 0 0) url(…)` has only permitted characters
// and is refused because its first pair ends early. Nested pairs such as `calc()` pass, although
// `parseCssColor` can't read them.
test.each<[unknown, boolean]>([
	[' oklch(0.5 0.1 20 / 50%) ', true],
	['#ABCDEF', true],
	['transparent', true],
	['red', false],
	['rgb(0 0 0); color: red', false],
	['rgb(0 0 0) url(//host/x.png)', false],
	['rgb((0)', false],
	['rgb(0))', false],
	['rgb(calc(1 + (2)) 0 0)', true],
	['url(x)', false],
	[7, false],
])('may a theme say %s?', (value, allowed) => {
	expect(isThemeColorValue(value)).toBe(allowed)
})

// A rem counts as 16 px, so `2.5rem` is exactly the largest radius of 40, and the limit itself is
// allowed. `8` fails for lack of a unit, `100.5%` by its size alone.
test.each<[ThemeMetricName, string, number | undefined]>([
	['radius-lg', ' 1.5rem ', 24],
	['radius-lg', '2.5rem', 40],
	['radius-lg', '41px', undefined],
	['radius-lg', '-1px', undefined],
	['radius-lg', '8', undefined],
	['surface-blur', '60px', 60],
	['surface-card-alpha', '100%', 100],
	['surface-card-alpha', '100.5%', undefined],
])('the metric %s of %s', (name, value, number) => {
	expect(parseThemeMetric(name, value)).toBe(number)
})
