export { AccentProvider, useAccent } from './AccentProvider'
export { ACCENT_CHOICES, type Accent, accentColorsFor, currentColorTone, startAccent } from './accent'
export { startTheme } from './startTheme'
export { ThemeProvider, useTheme } from './ThemeProvider'
