/*
 * Keeps the sound settings of a page in a store and in step with the browser's storage. A change
 * is written to storage first and then adopted here; other windows learn of it from the `storage`
 * event or at their next focus. Only the main window passes settings on to the sound engine, so an
 * ambient scene does not play once for every window.
 */
import { createStore } from 'zustand/vanilla'
import { isMainWindowPage } from '../isMainWindowPage'
import { writeStored } from '../pageStorage'
import { AMBIENT_SCENES, type AmbientScene } from './ambientVoices'
import type { SoundEffect } from './effects'
import { soundEngine } from './SoundEngine'
import {
	applySoundSettings,
	loadSoundSettings,
	parseSoundSettings,
	SOUND_SETTINGS_KEY,
	type SoundEvent,
	type SoundSettings,
} from './soundSettings'

export type SoundSettingsPatch = Partial<Omit<SoundSettings, 'events'>> & { events?: Partial<SoundSettings['events']> }

const isAmbient = (sound: string): sound is AmbientScene => AMBIENT_SCENES.some((scene) => scene === sound)

/** One page's copy of the settings; the storage holds the truth for all windows. */
export function createSoundSession() {
	const store = createStore(loadSoundSettings)
	const adopt = (settings: SoundSettings) => {
		// `true` replaces the whole state instead of merging into it.
		store.setState(settings, true)
		if (isMainWindowPage()) applySoundSettings(settings)
	}
	const save = (settings: SoundSettings) => writeStored(SOUND_SETTINGS_KEY, JSON.stringify(settings))

	function update(patch: SoundSettingsPatch): void {
		const settings = store.getState()
		// `events` is merged by itself and comes last, so a patch with `{ drop: false }` leaves
		// the other switches as they were.
		const next = { ...settings, ...patch, events: { ...settings.events, ...patch.events } }
		save(next)
		adopt(next)
	}

	function toggleEvent(event: SoundEvent): void {
		const { events } = store.getState()
		// The engine needs no call here, because `applySoundSettings` does not pass the switches
		// on.
		store.setState({ events: { ...events, [event]: !events[event] } })
		save(store.getState())
	}

	/** Plays a sound in this window, even if sounds are switched off. Nothing is stored. */
	function preview(sound: SoundEffect | AmbientScene): void {
		soundEngine.resume()
		if (isAmbient(sound)) soundEngine.setAmbient(sound)
		else soundEngine.playSfx(sound)
	}

	function start(): () => void {
		adopt(store.getState())
		const listening = new AbortController()
		const { signal } = listening
		const onStorage = ({ key, newValue }: StorageEvent) => {
			// A removed entry has a null `newValue` and gives the defaults.
			if (key === SOUND_SETTINGS_KEY) adopt(parseSoundSettings(newValue))
		}
		const onFocus = () => {
			const stored = loadSoundSettings()
			// Compares the contents, because each load builds a new object.
			if (JSON.stringify(stored) !== JSON.stringify(store.getState())) adopt(stored)
		}
		window.addEventListener('storage', onStorage, { signal })
		window.addEventListener('focus', onFocus, { signal })
		if (isMainWindowPage()) resumeAtFirstInput(signal)
		return () => listening.abort()
	}

	return { store, start, update, toggleEvent, preview }
}

function resumeAtFirstInput(signal: AbortSignal): void {
	// Browsers hold audio back until the user acts. The first click or key press aborts `heard`,
	// which removes both listeners, and stopping the session removes them too.
	const heard = new AbortController()
	const onInput = () => {
		heard.abort()
		soundEngine.resume()
	}
	const options = { signal: AbortSignal.any([signal, heard.signal]) }
	window.addEventListener('pointerdown', onInput, options)
	window.addEventListener('keydown', onInput, options)
}
