// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { soundEngine } from './SoundEngine'
import { createSoundSession } from './soundSession'
import { DEFAULT_SOUND_SETTINGS, parseSoundSettings, type SoundSettings } from './soundSettings'

const defaults = DEFAULT_SOUND_SETTINGS

// The address is reset as well, because the second test adds `?window=settings` to it to act as
// the settings window.
beforeEach(() => {
	localStorage.clear()
	history.replaceState(null, '', '/')
})

// Each row pairs a stored text with the fields that should differ from the defaults. `"80"` is a
// string and `ocean` no known scene, so only `ambientVolume` survives in the fourth row.
test.each<[string | null, Partial<SoundSettings>]>([
	[null, {}],
	['{broken', {}],
	['null', {}],
	['{"volume":"80","ambient":"ocean","ambientVolume":10,"stray":1}', { ambientVolume: 10 }],
	['{"events":{"click":true,"drop":"no"}}', { events: { ...defaults.events, click: true } }],
])('stored settings %s', (text, changed) => {
	expect(parseSoundSettings(text)).toEqual({ ...defaults, ...changed })
})

test('a change in the settings window is stored and sounds in the main window only', () => {
	const setAmbient = vi.spyOn(soundEngine, 'setAmbient').mockImplementation(() => {})
	history.replaceState(null, '', '/?window=settings')
	createSoundSession().update({ ambient: 'rain', events: { drop: false } })
	expect(setAmbient).not.toHaveBeenCalled()
	const newValue = localStorage.getItem('vellora:sound-settings')

	history.replaceState(null, '', '/')
	// With empty storage the main session starts from the defaults, so the change can reach it
	// only through the event below.
	localStorage.clear()
	const main = createSoundSession()
	const stop = main.start()
	window.dispatchEvent(new StorageEvent('storage', { key: 'vellora:sound-settings', newValue }))
	stop()
	// `none` comes from `start`, which applies the loaded settings, and `rain` from the event.
	expect(setAmbient.mock.calls).toEqual([['none'], ['rain']])
	expect(main.store.getState().events).toEqual({ ...defaults.events, drop: false })
})
