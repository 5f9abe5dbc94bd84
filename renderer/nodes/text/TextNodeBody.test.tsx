// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { setNodes, useNode, useView } from '../../canvas/store'
import { LocaleProvider } from '../../core/locale'
import { registerNodes } from '..'
import { sendPrompt } from '../overlay/sendPrompt'
import { FullscreenMarkdownEditor } from './FullscreenMarkdownEditor'
import { TextNodeBody } from './TextNodeBody'

// Done once for both tests. The stores aren't reset between them, so each test sets its own nodes.
registerNodes()
afterEach(cleanup)

/**
 * Reads the node from the store, so the body is rendered again when the store changes. The node
 * "a" must be set before this is rendered.
 */
const Shown = () => <TextNodeBody node={useNode('a')!} onUpdate={() => {}} />

test('who types into a text that is at work keeps caret and half-composed word when the answer comes', async () => {
	// The test finds texts and buttons by their English words.
	localStorage.setItem('vellora:locale', 'en-US')
	// jsdom has no `CSS.escape`. `String` returns its argument unchanged, which is enough for a
	// plain id such as "a".
	vi.stubGlobal('CSS', { escape: String })
	let answer = (_text: string) => {}
	const generateText = () =>
		new Promise<never>((resolve) => {
			// The promise stays open until the test calls `answer`, so the answer can arrive in
			// the middle of a word.
			answer = (text) => resolve({ text, model: 'm' } as never)
		})
	answerPages({ ai: { generateText } })
	setNodes([{ id: 'a', type: 'prompt', label: 'a', x: 0, y: 0, width: 280, height: 180, layerId: 'l' }])
	render(<Shown />, { wrapper: LocaleProvider })

	let sending: Promise<void> | undefined
	act(() => {
		// Kept instead of awaited, since it can't finish before the answer is given.
		sending = sendPrompt('a', 'The weather')
	})
	expect(screen.getByText('Generating…')).toBeTruthy()
	fireEvent.click(screen.getByRole('button', { name: 'Type text directly' }))
	const field = screen.getByRole<HTMLTextAreaElement>('textbox')
	await vi.waitFor(() => expect(document.activeElement).toBe(field))
	fireEvent.change(field, { target: { value: 'My ni' } })
	// "My ni" has 5 characters, so the caret is at its end. "ni" stands for a word that is still
	// being composed.
	field.setSelectionRange(5, 5)
	fireEvent.compositionStart(field)
	await act(async () => {
		answer('Rain.')
		// The timer lets the work that follows the resolved promise run first. Otherwise the next
		// check could pass merely because the answer hadn't been handled yet.
		await new Promise((resolve) => setTimeout(resolve))
	})
	expect(field.value).toBe('My ni')
	fireEvent.change(field, { target: { value: 'My 你' } })
	field.setSelectionRange(4, 4)
	fireEvent.compositionEnd(field)
	await act(async () => await sending)
	// The answer is added below a blank line, and the caret stays at 4, behind the typed word,
	// instead of moving to the end at 11.
	expect([field.value, field.selectionStart]).toEqual(['My 你\n\nRain.', 4])
	expect(document.activeElement).toBe(field)
})

test('the large editor stays open when the answer comes: the next letters would be commands', async () => {
	// The answer comes at once here, because only the state after it matters.
	answerPages({ ai: { generateText: () => ({ text: 'Rain.', model: 'm' }) as never } })
	setNodes([{ id: 'a', type: 'prompt', label: 'a', x: 0, y: 0, width: 280, height: 180, layerId: 'l' }])
	useView.setState({ focusedNodeId: 'a' })
	render(<FullscreenMarkdownEditor nodeId="a" onClose={() => {}} />, { wrapper: LocaleProvider })
	await act(() => sendPrompt('a', 'The weather'))
	// The text field belongs to the node, so the node stays focused.
	expect(useView.getState().focusedNodeId).toBe('a')
})
