import type { Appearance } from './themePrefs'

/** A theme that the user can choose. */
export interface ThemeRecord {
	id: string
	label: string
	appearance: Appearance
	/** Background, card, primary and foreground, for a small picture of the theme. */
	preview: [background: string, card: string, primary: string, foreground: string]
	/** The `colors` of built-in themes are empty, because the pages' own style sheet has them. */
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
