import type { Appearance } from '#shared'
import { readStored, writeStored } from '../pageStorage'

interface AccentColors {
	/** Also the colour of the focus ring. */
	primary: string
	foreground: string
}

const DARK_TEXT = 'oklch(0.122 0.064 285.7)'

export const ACCENT_PALETTE = {
	violet: {
		light: { primary: 'oklch(0.544 0.276 290.8)', foreground: 'oklch(0.99 0.005 291)' },
		dark: { primary: 'oklch(0.65 0.2 290.8)', foreground: DARK_TEXT },
	},
	cyan: {
		light: { primary: 'oklch(0.81 0.139 207.7)', foreground: DARK_TEXT },
		dark: { primary: 'oklch(0.83 0.13 207.7)', foreground: DARK_TEXT },
	},
	amber: {
		light: { primary: 'oklch(0.748 0.175 55.1)', foreground: DARK_TEXT },
		dark: { primary: 'oklch(0.79 0.16 55.1)', foreground: DARK_TEXT },
	},
	emerald: {
		light: { primary: 'oklch(0.55 0.14 163)', foreground: DARK_TEXT },
		dark: { primary: 'oklch(0.7 0.14 163)', foreground: DARK_TEXT },
	},
} satisfies Record<string, Record<Appearance, AccentColors>>

export type Accent = keyof typeof ACCENT_PALETTE
/** In the order in which they are offered. */
export const ACCENT_CHOICES: readonly Accent[] = ['violet', 'emerald', 'amber', 'cyan']
export const DEFAULT_ACCENT: Accent = 'violet'

const STORAGE_KEY = 'vellora:theme-accent'
const cssVarColors = {
	'--primary': 'primary',
	'--primary-foreground': 'foreground',
	'--ring': 'primary',
	'--sidebar-primary': 'primary',
	'--sidebar-primary-foreground': 'foreground',
	'--sidebar-ring': 'primary',
} satisfies Record<string, keyof AccentColors>
export const ACCENT_CSS_VARS = Object.keys(cssVarColors) as (keyof typeof cssVarColors)[]

export const accentColorsFor = (accent: Accent, tone: Appearance): AccentColors => ACCENT_PALETTE[accent][tone]

export const currentColorTone = (): Appearance =>
	document.documentElement.classList.contains('dark') ? 'dark' : 'light'

export function loadAccent(): Accent {
	const stored = readStored(STORAGE_KEY)
	return ACCENT_CHOICES.find((accent) => accent === stored) ?? DEFAULT_ACCENT
}

export const storeAccent = (accent: Accent): void => writeStored(STORAGE_KEY, accent)

/** Sets the accent as inline properties of the root element, because these win over the colours in `tokens.css`. */
export function applyAccentColor(accent: Accent): void {
	const colors = accentColorsFor(accent, currentColorTone())
	for (const name of ACCENT_CSS_VARS) document.documentElement.style.setProperty(name, colors[cssVarColors[name]])
}

/** Shows the accent. While a plugin's theme is on, removes it instead, because it would hide the theme's own colour. */
export function showAccent(accent: Accent): void {
	const { dataset, style } = document.documentElement
	if (dataset.theme === undefined) applyAccentColor(accent)
	else for (const name of ACCENT_CSS_VARS) style.removeProperty(name)
}

export const syncAccentToTheme = (): void => showAccent(loadAccent())

/** Call it after `startTheme`, whose look it reads. From then on the accent follows every change of the look. */
export function startAccent(): void {
	const stateKey = () => `${currentColorTone()}|${document.documentElement.dataset.theme ?? ''}`
	syncAccentToTheme()
	let shown = stateKey()
	const observer = new MutationObserver(() => {
		if (stateKey() === shown) return
		shown = stateKey()
		syncAccentToTheme()
	})
	observer.observe(document.documentElement, { attributeFilter: ['class', 'data-theme'] })
}
