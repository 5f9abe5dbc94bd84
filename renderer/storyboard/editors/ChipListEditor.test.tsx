// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { LocaleProvider } from '../../core/locale'
import { ComposerPrompts } from './ComposerPrompts'

test('what is typed after an entry was added goes into that entry, wherever it stands', () => {
	localStorage.setItem('vellora:locale', 'en-US')
	render(
		<LocaleProvider>
			<ComposerPrompts prompts={{ image: { '1': 'Rain', '3': 'Snow' } }} onChange={() => {}} />
		</LocaleProvider>,
	)
	fireEvent.click(screen.getByRole('button', { name: /add/i }))
	// The slots 1 and 3 make 2 the next free key. Objects list such integer keys in ascending
	// order, so the new field stands after the film's prompt and slot 1, at index 2, and not last.
	expect([...document.querySelectorAll('textarea')].indexOf(document.activeElement as HTMLTextAreaElement)).toBe(2)
})
