/*
 * Defines the sound settings with their defaults, reads them from storage and hands them to the
 * sound engine. Stored text passes through the parser before use, so callers receive a complete
 * object even when nothing was stored. The parser also serves settings that arrive as text from
 * another window.
 */
import { parseJson, readStored } from '../pageStorage'
import { AMBIENT_SCENES, type AmbientScene } from './ambientVoices'
import { soundEngine } from './SoundEngine'

/** The effects that have a switch of their own. */
export type SoundEvent = 'connect' | 'delete' | 'drop' | 'generate' | 'click'

export interface SoundSettings {
	sfxEnabled: boolean
	/** 0 to 100, like `ambientVolume`. */
	volume: number
	ambient: AmbientScene
	ambientVolume: number
	events: Record<SoundEvent, boolean>
}

export const SOUND_SETTINGS_KEY = 'vellora:sound-settings'

/**
 * Also the fallback for each single field in `parseSoundSettings`, so a new field needs a value
 * here and a line there.
 */
export const DEFAULT_SOUND_SETTINGS: SoundSettings = {
	sfxEnabled: true,
	volume: 60,
	ambient: 'none',
	ambientVolume: 50,
	events: { connect: true, delete: true, drop: true, generate: true, click: false },
}

/** Checks each stored field separately. A field that is missing or of the wrong type gets its default. */
export function parseSoundSettings(text: string | null | undefined): SoundSettings {
	// `??` turns missing text and a stored `null` into an empty object, since reading a field of
	// null would throw.
	const stored = (parseJson(text ?? null) ?? {}) as Partial<Record<keyof SoundSettings, unknown>>
	const defaults = DEFAULT_SOUND_SETTINGS
	const boolean = (value: unknown, fallback: boolean) => (typeof value === 'boolean' ? value : fallback)
	// No conversion takes place: a volume stored as `"80"` is a string and becomes 60.
	const number = (value: unknown, fallback: number) => (typeof value === 'number' ? value : fallback)
	// Older or damaged data may lack `events`; each switch then gets its own default.
	const events = (stored.events ?? {}) as Partial<Record<SoundEvent, unknown>>
	return {
		sfxEnabled: boolean(stored.sfxEnabled, defaults.sfxEnabled),
		volume: number(stored.volume, defaults.volume),
		ambient: AMBIENT_SCENES.find((scene) => scene === stored.ambient) ?? defaults.ambient,
		ambientVolume: number(stored.ambientVolume, defaults.ambientVolume),
		events: {
			connect: boolean(events.connect, defaults.events.connect),
			delete: boolean(events.delete, defaults.events.delete),
			drop: boolean(events.drop, defaults.events.drop),
			generate: boolean(events.generate, defaults.events.generate),
			click: boolean(events.click, defaults.events.click),
		},
	}
}

export const loadSoundSettings = (): SoundSettings => parseSoundSettings(readStored(SOUND_SETTINGS_KEY))

/**
 * Leaves out `sfxEnabled` and `events`, which the engine does not get from here. The volumes are
 * set first, so a scene starts at its chosen loudness.
 */
export function applySoundSettings({ volume, ambientVolume, ambient }: SoundSettings): void {
	soundEngine.setVolume(volume)
	soundEngine.setAmbientVolume(ambientVolume)
	soundEngine.setAmbient(ambient)
}
