// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { setBoard, setSelectedEdgeId, useCanvas } from '../../canvas/store'
import { redo, undo } from '../../canvas/workspace/actions/undo'
import { restartHistory } from '../../canvas/workspace/steps'
import { LocaleProvider } from '../../core/locale'
import { EdgeInspector } from './EdgeInspector'

test('a typed label and a chosen colour are one undo step each, also when the edge is left in the middle', () => {
	const edge = { id: 'e', sourceId: 'a', targetId: 'b', label: '', color: '', animated: true, style: 'curved' as const }
	setBoard({ nodes: [], edges: [edge], layers: [] })
	// Makes the board with its one untouched edge the start of the history, so that the third undo
	// below has nothing left to take back.
	restartHistory()
	setSelectedEdgeId('e')
	render(
		<LocaleProvider>
			<EdgeInspector />
		</LocaleProvider>,
	)
	const shown = () => useCanvas.getState().edges.map(({ label, color }) => label + color)[0]
	const well = screen.getByLabelText('自定义颜色')
	// Input events are what a colour well sends while the user is still choosing. They may change
	// the preview, but not the edge; the change event below ends the choice and stores the last
	// colour.
	for (const value of ['#111111', '#222222', '#333333']) fireEvent.input(well, { target: { value } })
	expect(shown()).toBe('')
	well.dispatchEvent(new Event('change'))
	expect(shown()).toBe('#333333')

	const field = screen.getByRole('textbox')
	for (const value of ['Y', 'Ye', 'Yes']) fireEvent.change(field, { target: { value } })
	expect(shown()).toBe('Yes#333333')
	// Removes the panel with neither Enter nor a blur of the field, so the typed label has to
	// become a step while the panel unmounts.
	act(() => setSelectedEdgeId(undefined))

	// The first undo takes away the whole word and leaves '#333333', the second takes away the
	// colour, and the third returns false.
	const steps = () => [undo() && shown(), undo() && shown(), undo()]
	expect(steps()).toEqual(['#333333', '', false])
	expect([redo() && shown(), redo() && shown(), redo()]).toEqual(['#333333', 'Yes#333333', false])
})
