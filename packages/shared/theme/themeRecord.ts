import type { Appearance } from './themePrefs'

/** One theme that people can pick. */
export interface ThemeRecord {
	id: string
	label: string
	appearance: Appearance
	/** Background, card, primary and foreground, for a small picture of the theme. */
	preview: [background: string, card: string, primary: string, foreground: string]
	/** The look of a built-in theme is the pages' own style sheet, so it carries no colours. */
	source: 'builtin' | 'plugin'
	colors: Record<string, string>
	metrics?: Record<string, string>
	/** `none` asks for an opaque window. */
	vibrancy?: 'default' | 'none'
}

/** What a theme of the market looks like. */
export interface ThemePreview {
	appearance: Appearance
	colors: Record<string, string>
	label: string
}
