/*
 * Checks both directions of shortcut names: from a key press to the table's spelling, and from
 * that spelling to what the user sees.
 */
import { expect, test, vi } from 'vitest'
import { formatShortcut, keyEventToAccelerator } from './accelerator'

const held = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false }

// A letter or digit that Option, Shift or a Cyrillic layout changed is named after its physical
// key, so '©' on KeyG gives G. Plus and minus go by the character instead, which is why '-' on
// Digit6 stays '-'.
test.each([
	['Ctrl+Z', { key: 'z', code: 'KeyZ', ctrlKey: true }],
	['Ctrl+Z', { key: 'z', code: 'KeyZ', metaKey: true }],
	['Ctrl+Z', { key: 'я', code: 'KeyZ', ctrlKey: true }],
	['Ctrl+Alt+Shift+G', { key: 'G', code: 'KeyG', ctrlKey: true, altKey: true, shiftKey: true }],
	['Ctrl+Alt+G', { key: '©', code: 'KeyG', metaKey: true, altKey: true }],
	['Ctrl+=', { key: '+', code: 'NumpadAdd', ctrlKey: true }],
	['Ctrl+=', { key: '+', code: 'Equal', ctrlKey: true, shiftKey: true }],
	['Ctrl+-', { key: '-', code: 'Digit6', ctrlKey: true }],
	['Shift+1', { key: '!', code: 'Digit1', shiftKey: true }],
	['Space', { key: ' ', code: 'Space' }],
	['Backspace', { key: 'Backspace', code: 'Backspace' }],
	['Ctrl', { key: 'Control', code: 'ControlLeft', ctrlKey: true }],
	['V', { key: 'v', code: 'KeyV' }],
])('%s is pressed with %j', (accelerator, press) => {
	expect(keyEventToAccelerator({ ...held, ...press })).toBe(accelerator)
})

test.each([
	['MacIntel', 'Ctrl+Shift+G', '⌘⇧G'],
	['MacIntel', '⌥X', '⌥X'],
	['MacIntel', 'Space', 'Space'],
	['Win32', 'Ctrl+Shift+G', 'Ctrl+Shift+G'],
	['Win32', '', ''],
])('%s shows "%s" as "%s"', (platform, accelerator, shown) => {
	// isMacOS reads both fields, so the empty userAgent leaves the decision to platform.
	vi.stubGlobal('navigator', { platform, userAgent: '' })
	expect(formatShortcut(accelerator)).toBe(shown)
	vi.unstubAllGlobals()
})
