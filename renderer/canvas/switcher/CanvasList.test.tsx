// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { answerConfirm, useQuestions } from '../../ui/confirm'
import { CanvasList } from './CanvasList'
import type { ManifestActions } from './useCanvasManifest'

// Guards the flag in `askToDelete`: the second click has to return `false` while the first is
// still waiting for its count.
test('a double click on the bin asks once whether a canvas is to go', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	answerPages({ jobs: { countUnderWay: () => 2 } })
	const canvases = ['One', 'Two'].map((name) => ({ id: name, name, createdAt: 0, updatedAt: 0 }))
	const deleteCanvas = vi.fn()
	render(
		<LocaleProvider>
			<CanvasList
				{...({ deleteCanvas } as unknown as ManifestActions)}
				project={{ id: 'p', name: '', canvases, createdAt: 0 }}
				activeCanvasId="One"
				renamedId={undefined}
				setRenamedId={() => {}}
			/>
		</LocaleProvider>,
	)
	const bin = screen.getByRole('button', { name: /Delete.*Two/ })
	// Both clicks fall into one `act`, so the second arrives before any question is in `waiting`.
	await act(async () => {
		fireEvent.click(bin)
		fireEvent.click(bin)
	})
	// The question appears only after the awaited save and count, hence the polling.
	await vi.waitFor(() => expect(useQuestions.getState().waiting).toHaveLength(1))
	await act(async () => answerConfirm(true))
	// One entry means one deletion. The second value is the canvas id, which equals the name here.
	expect(deleteCanvas.mock.calls).toEqual([['p', 'Two']])
	expect(useQuestions.getState().waiting).toEqual([])
})
