import * as z from 'zod'
import { keepThemeColors, keepThemeMetrics } from '#shared'

export const themeLook = z.object({
	appearance: z.enum(['light', 'dark']),
	colors: z.record(z.string().max(64), z.string().max(200)),
	metrics: z.record(z.string().max(64), z.string().max(40)).optional(),
	/** `none` asks for an opaque window. */
	vibrancy: z.enum(['default', 'none']).optional(),
})

const THEME_ID = /^[\w.:-]{1,64}$/

const themeFile = themeLook.extend({
	label: z.string().trim().min(1).max(60).optional(),
	extends: z.string().regex(THEME_ID, 'extends must name a theme id').optional(),
})

/** What a plugin's theme file says. */
export type ThemeFile = z.output<typeof themeFile>

type ThemeValidation = { ok: true; theme: ThemeFile; warnings: string[] } | { ok: false; errors: string[] }

/**
 * Leaves out colours and metrics that have an unknown name or an invalid value, because they may not go into a style
 * sheet. Returns a warning for each.
 */
export function validateThemeFile(value: unknown): ThemeValidation {
	const { data, error } = themeFile.safeParse(value)
	if (!data) return { ok: false, errors: error.issues.map(({ path, message }) => [...path, message].join(': ')) }
	const colors = keepThemeColors(data.colors)
	const metrics = keepThemeMetrics(data.metrics)
	const dropped = [...Object.keys(data.colors), ...Object.keys(data.metrics ?? {})].filter(
		(name) => !(name in colors || name in metrics),
	)
	const { metrics: _, ...rest } = data
	return {
		ok: true,
		theme: { ...rest, colors, ...(Object.keys(metrics).length > 0 && { metrics }) },
		warnings: dropped.map((name) => `${JSON.stringify(name)} is left out: its name or its value isn't known`),
	}
}
