// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { CanvasNode, Layer } from '#shared'
import { setBoard, useCanvas } from '../../canvas/store'
import { handleCanvasShortcut } from '../../canvas/workspace/handleCanvasShortcut'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { LocaleProvider, translateFor } from '../../core/locale'
import { KeepEvents } from '../../nodes/bodies/KeepEvents'
import { CommandPalette } from './CommandPalette'
import { commandEntries, findEntries } from './paletteEntries'

/**
 * The id equals the label, so the selection can be compared with labels.
 */
const node = (label: string, layerId = 'shown'): CanvasNode => {
	return { id: label, type: 'note', label, x: 0, y: 0, width: 9, height: 9, layerId }
}
const layer = (id: string, visible: boolean): Layer => ({ id, name: id, visible, locked: false, color: '#fff' })

test('Ctrl+K opens and closes the palette; keys walk what was found, hidden nodes are not, and Chinese is composed in peace', () => {
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	// jsdom doesn't implement this method on elements.
	Element.prototype.scrollTo = () => {}
	localStorage.setItem('vellora:locale', 'en-US')
	window.addEventListener('keydown', handleCanvasShortcut)
	const layers = [layer('shown', true), layer('hidden', false)]
	setBoard({ nodes: [node('Dawn'), node('Night'), node('Dusk', 'hidden')], edges: [], layers })
	useWorkspace.setState({ isOpen: true })
	render(
		<LocaleProvider>
			<KeepEvents>
				<textarea />
			</KeepEvents>
			<CommandPalette />
		</LocaleProvider>,
	)
	// Looked up anew each time, because closing the palette removes the field.
	const field = () => screen.queryByRole('combobox')
	// While the palette is closed, keys go to the body. Either way they bubble up to the listener
	// on the window.
	const press = (key: string, more = {}) => fireEvent.keyDown(field() ?? document.body, { key, ...more })

	// The palette also opens while the user is writing in a text on the board.
	fireEvent.keyDown(screen.getByRole('textbox'), { key: 'k', ctrlKey: true })
	expect(field()).toBeTruthy()
	press('k', { ctrlKey: true })
	expect(field()).toBeNull()

	press('k', { metaKey: true })
	// The spaces and the mixed case must not matter. Two nodes are found, and ArrowUp goes from
	// the first round to the last, 'Night'. If the hidden 'Dusk' were found, it would be the last
	// one instead.
	fireEvent.change(field()!, { target: { value: ' canvas NODES ' } })
	press('ArrowUp')
	// An Enter that ends a composition must run nothing, so the palette is still open afterwards.
	press('Enter', { isComposing: true })
	expect(field()).toBeTruthy()
	press('Enter')
	expect(field()).toBeNull()
	expect(useCanvas.getState().selectedNodeIds).toEqual(['Night'])
})

test.each(['zh-CN', 'en-US'] as const)('who wants something generated finds the AI generator first: %s', (locale) => {
	const entries = commandEntries({ locale, t: (...text) => translateFor(locale, ...text) })
	const typed = locale === 'zh-CN' ? '生成' : 'generate'
	// Being found isn't enough: the generator must rank before the other matches.
	expect(findEntries(entries, typed)[0]?.command).toBe('OPEN_GENERATOR')
})
