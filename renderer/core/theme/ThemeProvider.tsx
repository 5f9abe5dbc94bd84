/*
 * Connects a theme session, which lives outside React, to the components below it. The session's
 * store drives rendering, and the setters pass full preferences back to the session, which shows
 * and stores them. The session listens for outside changes only while the provider is mounted.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { useStore } from 'zustand'
import type { Appearance, ThemeMode, ThemePrefs } from '#shared'
import { createThemeSession, type ThemeState } from './themeSession'

export interface ThemeContextValue extends ThemeState {
	mode: ThemeMode
	setPrefs(prefs: ThemePrefs): void
	setMode(mode: ThemeMode): void
	setSlotTheme(slot: Appearance, themeId: string): void
	refreshThemes(): Promise<void>
}

const ThemeContext = createContext<ThemeContextValue | null>(null)

export function ThemeProvider({ children }: { children: ReactNode }) {
	// Passed as an initializer, so later renders keep the same session and its store.
	const [session] = useState(createThemeSession)
	const state = useStore(session.store)
	// `start` returns the function that removes its listeners, which React calls on unmount.
	useEffect(() => session.start(), [session])

	const value = useMemo<ThemeContextValue>(() => {
		const setPrefs = (prefs: ThemePrefs) => void session.setPrefs(prefs)
		// Changes the newest preferences, because the caller may have been rendered with older ones.
		const change = (choice: Partial<ThemePrefs>) => setPrefs({ ...session.store.getState().prefs, ...choice })
		return {
			...state,
			mode: state.prefs.mode,
			setPrefs,
			setMode: (mode) => change({ mode }),
			// `light` with `paper` becomes `{ lightTheme: 'paper' }`, and the mode and the dark
			// theme stay as they are.
			setSlotTheme: (slot, themeId) => change({ [slot === 'light' ? 'lightTheme' : 'darkTheme']: themeId }),
			refreshThemes: session.refreshThemes,
		}
	}, [state, session])
	return <ThemeContext value={value}>{children}</ThemeContext>
}

export function useTheme(): ThemeContextValue {
	const value = useContext(ThemeContext)
	if (!value) throw new Error('useTheme must be used within a ThemeProvider')
	return value
}
