// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { Fragment, type ReactNode } from 'react'
import { expect, test } from 'vitest'
import { Popover, PopoverContent, PopoverTrigger } from '../../ui'
import { NameInput } from './NameInput'

/**
 * Gives the field the `[role=dialog]` ancestor that `NameInput` looks for. With `Fragment` in its
 * place there is none, so leaving the field stores the name.
 */
const InPopover = ({ children }: { children?: ReactNode }) => (
	<Popover defaultOpen>
		<PopoverTrigger>
			<button type="button">Projects</button>
		</PopoverTrigger>
		<PopoverContent>{children}</PopoverContent>
	</Popover>
)

/**
 * A simulated `pointerdown` doesn't move the focus, so the blur is made by hand. It has to come
 * second: beside a popover the press discards the name first, and the blur then finds the field
 * closed.
 */
const pressOn = (text: string) => (field: HTMLElement) => {
	fireEvent.pointerDown(screen.getByText(text))
	act(() => field.blur())
}
/** Switches to another window. The field stays the active element of its own window. */
const goToAnotherWindow = (field: HTMLElement) => fireEvent.blur(field)

// Each row gives the title, the wrapper, the way of leaving and the names that `onCommit` should
// have received by then.
test.each([
	['goes with the list that a press beside it closes', InPopover, pressOn('Board'), []],
	['is taken over by a press on another row', InPopover, pressOn('Row'), ['Hal']],
	['stays one while another window is in front', InPopover, goToAnotherWindow, []],
	['is taken over by a press beside a list that stays', Fragment, pressOn('Board'), ['Hal']],
	['is taken over by a press beside the window of such a list', Fragment, goToAnotherWindow, ['Hal']],
])('a half-written name %s', (_, List, leave, expected) => {
	const names: string[] = []
	const { unmount } = render(
		<>
			<button type="button">Board</button>
			<List>
				<NameInput onCommit={(name) => names.push(name)} onClose={() => {}} />
				<button type="button">Row</button>
			</List>
		</>,
	)
	const field = screen.getByRole('textbox')
	fireEvent.change(field, { target: { value: 'Hal' } })
	leave(field)
	expect(names).toEqual(expected)
	unmount()
})
