// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { CloudRoomWindow } from './CloudRoomWindow'

test('nobody is told that a canvas is in a cloud, and a refused snapshot keeps its tag', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	// The canvas answers with null, so the window has to render without a stored board.
	answerPages({
		canvas: { load: () => null, manifest: { get: () => ({ activeCanvasId: 'c' }) as never } },
	})
	render(
		<LocaleProvider>
			<CloudRoomWindow />
		</LocaleProvider>,
	)
	expect(document.body.textContent).toContain('nothing here is stored there')
	const tag = screen.getByLabelText(/^Snapshot tag/)
	fireEvent.change(tag, { target: { value: 'Milestone 1' } })
	fireEvent.click(screen.getByText('Save point'))
	// Saving is asynchronous, so the test waits for the refusal before it reads the field again.
	// The typed tag has to survive, because the user may want to try again with it.
	await screen.findByText(/^Not saved/)
	expect(tag).toHaveProperty('value', 'Milestone 1')
})
