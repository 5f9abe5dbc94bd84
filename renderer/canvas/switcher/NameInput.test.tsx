// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { Fragment, type ReactNode } from 'react'
import { expect, test } from 'vitest'
import { Popover, PopoverContent, PopoverTrigger } from '../../ui'
import { NameInput } from './NameInput'

const InPopover = ({ children }: { children?: ReactNode }) => (
	<Popover defaultOpen>
		<PopoverTrigger>
			<button type="button">Projects</button>
		</PopoverTrigger>
		<PopoverContent>{children}</PopoverContent>
	</Popover>
)

test.each([
	['goes with the list that a press beside it closes', InPopover, 'Board', []],
	['is taken over by a press on another row', InPopover, 'Row', ['Hal']],
	['is taken over by a press beside a list that stays', Fragment, 'Board', ['Hal']],
])('a half-written name %s', (_, List, pressed, expected) => {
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
	// Another window comes in front for a while.
	fireEvent.blur(field)
	expect(names).toEqual([])
	fireEvent.pointerDown(screen.getByText(pressed))
	act(() => field.blur())
	expect(names).toEqual(expected)
	unmount()
})
