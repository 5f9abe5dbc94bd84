/*
 * Shares one sound session with the React components below the provider. The settings come from
 * the session's store, so a change there renders the consumers again, while the functions that
 * change or preview them come from the session itself. `useSoundEffect` checks those settings and
 * then plays through the shared `soundEngine`.
 */
import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react'
import { useStore } from 'zustand'
import { isMainWindowPage } from '../isMainWindowPage'
import type { SoundEffect } from './effects'
import { soundEngine } from './SoundEngine'
import { createSoundSession } from './soundSession'
import type { SoundSettings } from './soundSettings'

type SoundSession = ReturnType<typeof createSoundSession>

export interface SoundContextValue extends Pick<SoundSession, 'update' | 'toggleEvent' | 'preview'> {
	settings: SoundSettings
}

const SoundContext = createContext<SoundContextValue | null>(null)

export function SoundManagerProvider({ children }: { children: ReactNode }) {
	// The function itself is passed, so React calls it for the first render and keeps that session
	// afterwards.
	const [session] = useState(createSoundSession)
	const settings = useStore(session.store)
	useEffect(() => session.start(), [session])

	// Keeps the same object until the settings change; a new one at each render would render all
	// consumers again.
	const value = useMemo<SoundContextValue>(() => {
		const { update, toggleEvent, preview } = session
		return { settings, update, toggleEvent, preview }
	}, [settings, session])
	return <SoundContext value={value}>{children}</SoundContext>
}

export function useSound(): SoundContextValue {
	const value = useContext(SoundContext)
	if (!value) throw new Error('useSound must be used within a SoundManagerProvider')
	return value
}

/**
 * Returns a function that plays an effect in the main window if the effect is switched on. Effects without a switch
 * only need `sfxEnabled`.
 */
export function useSoundEffect(): (effect: SoundEffect) => void {
	const { sfxEnabled, events } = useSound().settings
	return useCallback(
		(effect) => {
			// Only an explicit `false` switches an effect off. One without a switch gives
			// `undefined` and counts as on.
			const isOn = (events as Partial<Record<SoundEffect, boolean>>)[effect] !== false
			if (!isMainWindowPage() || !sfxEnabled || !isOn) return
			soundEngine.resume()
			soundEngine.playSfx(effect)
		},
		[sfxEnabled, events],
	)
}
