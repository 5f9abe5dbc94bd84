/*
 * Gives React components the accent colour and a way to change it. The colour lives in component
 * state, is loaded from storage, and is written to the root element whenever it changes. Changes
 * made in other windows come in by reading the storage again.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { type Accent, loadAccent, showAccent, storeAccent } from './accent'

export interface AccentContextValue {
	color: Accent
	setColor(accent: Accent): void
}

const AccentContext = createContext<AccentContextValue | null>(null)

export function AccentProvider({ children }: { children: ReactNode }) {
	const [color, setShownColor] = useState(loadAccent)
	useEffect(() => showAccent(color), [color])
	useEffect(() => followOtherWindows(() => setShownColor(loadAccent())), [])

	const value = useMemo<AccentContextValue>(
		() => ({
			color,
			setColor(accent) {
				storeAccent(accent)
				// The effect above runs only when the colour differs and after rendering, so the
				// choice is shown here at once.
				showAccent(accent)
				setShownColor(accent)
			},
		}),
		[color],
	)
	return <AccentContext value={value}>{children}</AccentContext>
}

/**
 * Calls `readAgain` when another window changes the accent. Also on focus, because a window that is still loading
 * misses the `storage` event.
 */
function followOtherWindows(readAgain: () => void): () => void {
	const listening = new AbortController()
	const { signal } = listening
	// Reacts to every key. Reading an unchanged accent sets the same string, which changes
	// nothing.
	window.addEventListener('storage', readAgain, { signal })
	window.addEventListener('focus', readAgain, { signal })
	return () => listening.abort()
}

export function useAccent(): AccentContextValue {
	const value = useContext(AccentContext)
	if (!value) throw new Error('useAccent must be used within AccentProvider')
	return value
}
