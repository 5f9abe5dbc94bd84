// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { type CanvasNode, DEFAULT_LAYERS } from '#shared'
import { pluginUiRegistry } from '../../contributions/registries/pluginUiRegistry'
import { setBoard, setSelectedNodeIds, setToolMode, useCamera, useCanvas } from '../store'
import { followCommandKeys, recordKeys, resetKeys } from './commandKeys'
import { handleCanvasShortcut } from './handleCanvasShortcut'
import { restartHistory } from './steps'
import { useWorkspace } from './useWorkspace'

// Listens for the whole file, so a key reaches the handler only if its event bubbles from the
// target up to the window.
window.addEventListener('keydown', handleCanvasShortcut)

const node = (id: string): CanvasNode => {
	return { id, type: 'note', label: id, x: 0, y: 0, width: 9, height: 9, layerId: 'layer-main' }
}
/**
 * Returns whether the app took the key: `dispatchEvent` gives false once a cancelable event was
 * cancelled. `more` is spread last, so a key such as `!`, whose physical key has another name, can
 * bring its own `code`.
 */
function press(key: string, { on = document.body, ...more }: KeyboardEventInit & { on?: Element } = {}): boolean {
	const code = /^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : key
	return !on.dispatchEvent(new KeyboardEvent('keydown', { key, code, bubbles: true, cancelable: true, ...more }))
}
/**
 * Returns undefined, so `add(…) ?? press(…)` runs both in one expression.
 */
const add = (html: string) => document.body.insertAdjacentHTML('beforeend', html)
function focusedButton(): Element {
	const button = document.createElement('button')
	document.body.append(button)
	button.focus()
	return button
}
const count = () => useCanvas.getState().nodes.length

// Replacing the body also drops the fields, menus and panels of the test before. The history
// restarts last, so that undo can't go back past these two nodes. Tool, zoom and recorded keys are
// not reset here.
beforeEach(() => {
	document.body.innerHTML = '<input />'
	useWorkspace.setState({ isOpen: true })
	setBoard({ nodes: [node('a'), node('b')], edges: [], layers: [...DEFAULT_LAYERS] })
	setSelectedNodeIds(['a'])
	restartHistory()
})

test('Backspace deletes like Delete, and undo brings it back', () => {
	// Only a bare Backspace stands in for Delete.
	expect(press('Backspace', { ctrlKey: true })).toBe(false)
	expect(count()).toBe(2)
	expect(press('Backspace')).toBe(true)
	expect(count()).toBe(1)
	press('z', { ctrlKey: true })
	expect(count()).toBe(2)
})

test.each([
	['typing in a field', () => press('Backspace', { on: document.querySelector('input')! })],
	['a button that shows its focus', () => press('Delete', { on: focusedButton() })],
	['an open menu', () => add('<div role="menu" data-state="open"></div>') ?? press('Backspace')],
	['a panel that was touched last', () => add('<div data-panel="active"></div>') ?? press('Backspace')],
	['composing Chinese', () => press('Backspace', { isComposing: true })],
])('%s keeps its keys', (_what, pressed) => {
	expect(pressed()).toBe(false)
	expect(count()).toBe(2)
})

test('a panel leaves undo to the canvas, except where something is written', () => {
	// Deletes before the panel is there, because an active panel would keep Backspace from the
	// canvas. The count then goes from 1 to 2 with undo, and back to 1 with redo.
	press('Backspace')
	add(
		'<div data-panel="active"><button></button><textarea></textarea><textarea data-canvas-keys="all"></textarea></div>',
	)
	const [written, blank] = document.querySelectorAll('textarea')
	expect(press('z', { ctrlKey: true, on: written })).toBe(false)
	expect(press('z', { ctrlKey: true, on: blank })).toBe(true)
	expect(count()).toBe(2)
	expect(press('y', { ctrlKey: true, on: document.querySelector('button')! })).toBe(true)
	expect(count()).toBe(1)
})

test('an untouched prompt leaves the canvas duplicating and undo, and keeps what edits its text', () => {
	add('<textarea data-canvas-keys="commands"></textarea>')
	const on = document.querySelector('textarea')!
	expect(['Backspace', 'Delete', 'l', ' '].map((key) => press(key, { on }))).toEqual([false, false, false, false])
	// Ctrl+A selects the text of the field, so it stays there even though the prompt is untouched.
	expect(press('a', { on, ctrlKey: true })).toBe(false)
	expect(press('d', { on, ctrlKey: true })).toBe(true)
	expect(count()).toBe(3)
	expect(press('z', { on, ctrlKey: true })).toBe(true)
	expect(count()).toBe(2)
})

test('a blank prompt takes what types a character, and leaves deleting to the canvas', () => {
	add('<textarea data-canvas-keys="all"></textarea>')
	const on = document.querySelector('textarea')!
	// Both exclamation marks come from the same physical key. The field keeps them because `key`
	// is a single character, whatever `code` says.
	const exclamation = { on, code: 'Digit1', shiftKey: true }
	expect([press(' ', { on }), press('!', exclamation), press('！', exclamation)]).toEqual([false, false, false])
	// An input method takes the key.
	expect(press('Process', { on, code: 'Space' })).toBe(false)
	expect(press('Backspace', { on })).toBe(true)
	expect(count()).toBe(1)
})

test.each(['a', 'c', 'v', 'x'])('Ctrl+%s is free for plugins, but not where people write', (key) => {
	add('<textarea data-canvas-keys="all"></textarea>')
	const action = vi.fn()
	pluginUiRegistry.registerShortcut({ id: key, key: `Ctrl+${key.toUpperCase()}`, action })
	expect(press(key, { on: document.querySelector('textarea')!, ctrlKey: true })).toBe(false)
	expect(action).not.toHaveBeenCalled()
	expect(press(key, { ctrlKey: true })).toBe(true)
	expect(action).toHaveBeenCalledOnce()
	// Both nodes and the selection are as before, so no command of the canvas ran along with the
	// plugin's action.
	expect(useCanvas.getState()).toMatchObject({ nodes: [{}, {}], selectedNodeIds: ['a'] })
})

test('while no canvas is open, no key changes anything', () => {
	useWorkspace.setState({ isOpen: false })
	expect(press('Backspace')).toBe(false)
	expect(count()).toBe(2)
})

test('zoom keys stay within the bounds, and leaving the pan tool goes back to 100%', () => {
	press(' ')
	// So close to the limit that a step up has to be cut off at 5.
	useCamera.setState({ zoom: 4.95 })
	press('+', { ctrlKey: true, shiftKey: true })
	expect(useCamera.getState().zoom).toBe(5)
	press('v')
	expect(useCamera.getState().zoom).toBe(1)
	// `beforeEach` leaves the tool alone, so it is put back for the tests that follow.
	setToolMode('select')
})

test('only a Mac redoes with Shift', () => {
	press('Delete')
	press('z', { ctrlKey: true })
	// The platform is asked at each press, which is why the same keys give another result after
	// the mock.
	expect(press('z', { metaKey: true, shiftKey: true })).toBe(false)
	vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel')
	expect(press('z', { metaKey: true, shiftKey: true })).toBe(true)
	expect(count()).toBe(1)
})

test('a recorded key counts at once, in other windows too, and the old one is free', () => {
	// Backspace now belongs to undo by name, so it no longer stands in for Delete.
	recordKeys({ DELETE_SELECTED: 'Ctrl+Shift+1', UNDO: 'Backspace' })
	expect(press('Delete')).toBe(false)
	// The recorded key is found through `code`, since `key` is `!` and not `1`.
	press('!', { code: 'Digit1', ctrlKey: true, shiftKey: true })
	expect(count()).toBe(1)
	press('Backspace')
	expect(count()).toBe(2)

	const stop = followCommandKeys()
	localStorage.setItem('vellora:shortcuts', JSON.stringify({ DELETE_SELECTED: 'X', UNDO: 7 }))
	// Browsers send `storage` only to the other windows, so the test has to send it itself.
	window.dispatchEvent(new StorageEvent('storage', { key: 'vellora:shortcuts' }))
	setSelectedNodeIds(['a'])
	press('x')
	expect(count()).toBe(1)
	// The stored 7 is no key, so undo is back on Ctrl+Z and not on the Backspace recorded before.
	press('z', { ctrlKey: true })
	expect(count()).toBe(2)
	stop()
	resetKeys()
})
