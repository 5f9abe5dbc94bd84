// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { KeepEvents } from './KeepEvents'

test('a button that was pressed leaves the canvas its keys, but none that deletes the node; a field keeps all', () => {
	render(
		<KeepEvents>
			<button type="button">Publish</button>
			<input />
		</KeepEvents>,
	)
	const heard: string[] = []
	// Hears only what bubbles out of `KeepEvents`. Of the eight presses, two arrive: Escape and
	// "!" from the button. The field keeps all four of its own, and the button keeps Delete and
	// Enter.
	window.addEventListener('keydown', ({ key }) => heard.push(key))
	for (const place of [screen.getByRole('button'), screen.getByRole('textbox')])
		for (const key of ['Escape', '!', 'Delete', 'Enter']) fireEvent.keyDown(place, { key })
	expect(heard).toEqual(['Escape', '!'])
})
