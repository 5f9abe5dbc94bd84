// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../tests/answerPages'
import { canvasHasKeys } from '../canvas/workspace/keyOwner'
import { assetTypeRegistry } from '../contributions/registries/assetTypeRegistry'
import { pluginUiRegistry } from '../contributions/registries/pluginUiRegistry'
import { LocaleProvider } from '../core/locale'
import { PluginEntityTab } from '../workspace/library/PluginEntityTab'
import { PluginModalHost } from './PluginModalHost'

/**
 * Both functions are taken off the registry and called without it as `this`.
 */
const { openModal, unregisterPlugin } = pluginUiRegistry
/**
 * The key event is only built and never dispatched: it asks whether the canvas would get a
 * Backspace pressed now.
 */
const hasCanvasKeys = () => canvasHasKeys(new KeyboardEvent('keydown', { key: 'Backspace' }))

test("a plugin's dialog keeps its keys from the canvas, and goes with the plugin or by Escape", () => {
	render(<PluginModalHost />, { wrapper: LocaleProvider })
	// The second argument is the owner, by which `unregisterPlugin('a')` below finds the dialog to
	// close.
	act(() => openModal({ title: 'Drawn', render: () => <p>By React</p> }, 'a'))
	expect([screen.queryByText('By React'), hasCanvasKeys()]).toEqual([expect.anything(), false])
	act(() => unregisterPlugin('a'))
	expect([screen.queryByText('By React'), hasCanvasKeys()]).toEqual([null, true])

	const contentEl = document.createElement('input')
	// The check sits inside the callback because the element has to be in the document by the time
	// `onOpen` runs, not just afterwards.
	const onOpen = vi.fn(() => expect(contentEl.isConnected).toBe(true))
	const onClose = vi.fn()
	act(() => openModal({ title: 'Built', contentEl, onOpen, onClose }))
	expect([onOpen.mock.calls.length, hasCanvasKeys()]).toEqual([1, false])
	fireEvent.keyDown(contentEl, { key: 'Escape' })
	expect([onClose.mock.calls.length, contentEl.isConnected]).toEqual([1, false])
	// The same element is shown a second time, now with an owner, so unregistering has to remove
	// content that React didn't draw.
	act(() => openModal({ title: 'Built', contentEl }, 'a'))
	act(() => unregisterPlugin('a'))
	expect(contentEl.isConnected).toBe(false)
})

test('only the texts of what a plugin keeps are shown, as long as it runs', () => {
	const { asked } = answerPages({})
	vi.spyOn(console, 'error').mockReturnValue()
	// jsdom does no layout and would report a width of 0.
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(500)
	// Only the first two entries can become rows: `null` and 'x' are no objects, and the last has
	// no id.
	const given = [{ id: 'b1', name: 'Soft' }, { id: 'b2', name: { not: 'a text' } }, null, 'x', { name: <b>Bold</b> }]
	const stop = [
		assetTypeRegistry.registerType({ type: 'brush', name: 'Brushes' }),
		assetTypeRegistry.registerEntityProvider('painter', 'brush', () => given as { id: string }[]),
		assetTypeRegistry.registerEntityProvider('painter', 'broken', () => {
			throw new Error('no')
		}),
	]
	const tab = <PluginEntityTab isShown query="" onClearQuery={() => {}} />
	const { container } = render(tab, { wrapper: LocaleProvider })
	const rows = () => [...container.querySelectorAll('li')].map((row) => row.textContent)
	// Each text is name, type name and id run together. The name of b2 is an object, so its id
	// stands in for it.
	expect(rows()).toEqual(['SoftBrushesb1', 'b2Brushesb2'])
	// The providers run once more, and still just one fault is expected to be told.
	assetTypeRegistry.collectAll()
	expect(asked).toEqual(['plugins.tellFault'])
	act(() => {
		for (const end of stop) end()
	})
	expect(rows()).toEqual([])
})
