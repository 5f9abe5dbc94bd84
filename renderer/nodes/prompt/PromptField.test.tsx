// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { LocaleProvider } from '../../core/locale'
import { PromptField } from './PromptField'

test('an empty field keeps Backspace from the canvas once people have pressed into it, until they leave it', () => {
	render(<PromptField value="" onChange={() => {}} onSubmit={() => {}} isBlank isUntouched />, {
		wrapper: LocaleProvider,
	})
	const field = screen.getByRole('textbox')
	const leavesDeleting = () => field.dataset.canvasKeys === 'all'
	// Focus alone doesn't claim the keys for the text; a press into the field does.
	field.focus()
	expect(leavesDeleting()).toBe(true)
	fireEvent.pointerDown(field)
	expect(leavesDeleting()).toBe(false)
	// The user switches to another window and back.
	fireEvent.blur(field)
	// `fireEvent.blur` sends the event but leaves `document.activeElement` on the field, as a
	// change of window does, so the press still counts.
	expect(leavesDeleting()).toBe(false)
	// A real blur moves the active element away, which resets the press.
	act(() => field.blur())
	expect(leavesDeleting()).toBe(true)
})

test('Enter sends once, however long it is held down', () => {
	const onSubmit = vi.fn()
	const { container } = render(<PromptField value="A cat" onChange={() => {}} onSubmit={onSubmit} />, {
		wrapper: LocaleProvider,
	})
	const field = container.querySelector('textarea')!
	// One fresh press, then two repeats, as a browser sends them for a held key.
	for (const repeat of [false, true, true]) fireEvent.keyDown(field, { key: 'Enter', repeat })
	expect(onSubmit).toHaveBeenCalledOnce()
})
