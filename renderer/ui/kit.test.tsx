// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { LocaleProvider } from '../core/locale'
import {
	Button,
	Combobox,
	confirm,
	FloatingPanel,
	IconButton,
	Popover,
	PopoverContent,
	PopoverTrigger,
	panelHasKeys,
	SavedInput,
	Select,
} from '.'
import { ConfirmHost } from './ConfirmHost'
import Markdown from './Markdown'
import { TooltipHost } from './TooltipHost'

// jsdom implements neither method, so a component that calls one would throw. The stubs only need
// to exist.
beforeAll(() => {
	Element.prototype.scrollIntoView = () => {}
	Element.prototype.hasPointerCapture = () => false
})
// All tests share one document. Without this, a query by role would also find what an earlier test
// rendered.
afterEach(cleanup)

test('questions are asked one after the other; the keyboard starts on the safe answer', async () => {
	render(
		<LocaleProvider>
			<ConfirmHost />
		</LocaleProvider>,
	)
	const answers: boolean[] = []
	// Both questions are asked before either is answered, so the second has to wait for the first.
	act(() => {
		void confirm({ title: 'Delete the board?', danger: true }).then((answer) => answers.push(answer))
		void confirm({ title: 'Delete the project?', confirmLabel: 'Delete' }).then((answer) => answers.push(answer))
	})
	expect(screen.getByRole('alertdialog', { name: 'Delete the board?' })).toBeTruthy()
	// The focus starts on the button that cancels, whose label is Chinese here because the test
	// sets no language.
	expect(document.activeElement?.textContent).toBe('取消')
	// The async `act` lets the promise of the first answer settle and the next question render
	// before the test goes on.
	await act(async () => void fireEvent.keyDown(document.activeElement!, { key: 'Escape' }))
	expect(screen.getByRole('alertdialog', { name: 'Delete the project?' })).toBeTruthy()
	await act(async () => screen.getByRole('button', { name: 'Delete' }).click())
	// Escape answered the first question with false, the button answered the second with true.
	expect(answers).toEqual([false, true])
	expect(screen.queryByRole('alertdialog')).toBeNull()
})

const models = ['Aurora', 'Basalt', 'Cirrus'].map((label) => ({ value: label.toLowerCase(), label }))
/**
 * Uses the value as the label too, so that the tests can read the choice from `aria-label` while
 * the field's own text changes with typing.
 */
function Models() {
	const [value, setValue] = useState('aurora')
	return <Combobox label={value} value={value} options={models} onChange={setValue} emptyText="None" allowOther />
}

test('a combobox is searched and answered from the keyboard, and may take what is no option', () => {
	render(<Models />)
	const field = screen.getByRole('combobox')
	const press = (key: string) => fireEvent.keyDown(field, { key })
	const type = (value: string) => fireEvent.change(field, { target: { value } })

	// Two presses move the choice by only one option, from `aurora` to `basalt`.
	press('ArrowDown')
	press('ArrowDown')
	press('Enter')
	expect(field.getAttribute('aria-label')).toBe('basalt')
	// Part of a label is enough: "cir" leaves Cirrus to be taken by Enter.
	type('cir')
	press('Enter')
	expect(field.getAttribute('aria-label')).toBe('cirrus')
	// No option matches, so `allowOther` lets the typed text become the value, without its outer
	// spaces. ArrowUp comes first to check that moving through a list without matches doesn't
	// disturb this.
	type(' my-model ')
	press('ArrowUp')
	press('Enter')
	expect(field.getAttribute('aria-label')).toBe('my-model')
	// Leaving the field with Tab takes the typed text as Enter does.
	type('other')
	press('Tab')
	expect(field.getAttribute('aria-label')).toBe('other')
})

test('a panel has the keys until something beside it is touched, also when what had them is gone', () => {
	const onClose = vi.fn()
	// The panel's buttons come from a list, so that a new render can remove the focused one while
	// the panel stays open.
	const page = (inside: string[]) => (
		<div id="root">
			<button type="button">Canvas</button>
			<FloatingPanel label="Library" onClose={onClose}>
				{inside.map((name) => (
					<button key={name} type="button">
						{name}
					</button>
				))}
			</FloatingPanel>
		</div>
	)
	const { rerender } = render(page(['Delete']))
	screen.getByRole('button', { name: 'Delete' }).focus()
	// Removing the focused button drops the focus to `body`. The panel must still count as having
	// the keys, so `document.activeElement` alone can't decide it.
	rerender(page([]))
	expect(document.activeElement).toBe(document.body)
	expect(panelHasKeys()).toBe(true)
	// The key is pressed on `body`, outside the panel, and must close it all the same.
	fireEvent.keyDown(document.body, { key: 'Escape' })
	expect(onClose).toHaveBeenCalledTimes(1)

	// A press beside the panel takes the keys from it. The next Escape is no longer its own, so
	// the count of calls stays at 1.
	fireEvent.pointerDown(screen.getByRole('button', { name: 'Canvas' }))
	expect(panelHasKeys()).toBe(false)
	fireEvent.keyDown(document.body, { key: 'Escape' })
	expect(onClose).toHaveBeenCalledTimes(1)
})

test('what closes gives the keyboard back, unless somebody types elsewhere by then', async () => {
	render(
		<>
			<input aria-label="Title" />
			<Popover>
				<PopoverTrigger>
					<button type="button">Open</button>
				</PopoverTrigger>
				<PopoverContent>
					<button type="button">Inside</button>
				</PopoverContent>
			</Popover>
		</>,
	)
	// In the first round nothing else takes the focus, so it returns to the button that opened the
	// popover. In the second, the title field is focused right after Escape and must keep the
	// focus.
	for (const next of ['Open', 'Title']) {
		fireEvent.click(screen.getByRole('button', { name: 'Open' }))
		screen.getByRole('button', { name: 'Inside' }).focus()
		fireEvent.keyDown(document.activeElement!, { key: 'Escape' })
		if (next === 'Title') screen.getByLabelText('Title').focus()
		// The focus is handed back a moment after closing, so the test waits for a timer before it
		// looks.
		await act(() => new Promise((resolve) => setTimeout(resolve)))
		expect(document.activeElement).toBe(next === 'Open' ? screen.getByText(next) : screen.getByLabelText(next))
	}
})

test('the empty text is a value that can be picked', () => {
	const onChange = vi.fn()
	const options = [
		{ value: '', label: 'None' },
		{ value: 'a', label: 'A' },
	]
	render(<Select label="Folder" value="a" options={options} onChange={onChange} />)
	// The options can be found only once the list is open, so this Enter has to come before the
	// option is looked up.
	fireEvent.keyDown(screen.getByRole('combobox'), { key: 'Enter' })
	fireEvent.keyDown(screen.getByRole('option', { name: 'None' }), { key: 'Enter' })
	expect(onChange).toHaveBeenCalledWith('')
})

test('a busy button takes no clicks', () => {
	const onClick = vi.fn()
	render(
		<Button busy onClick={onClick}>
			Save
		</Button>,
	)
	screen.getByRole('button').click()
	expect(onClick).not.toHaveBeenCalled()
})

test('a tip shows after a rest, at once on the next button, and goes with Escape', () => {
	// Set before rendering, so that the wait for a tip runs on the clock that the test moves.
	vi.useFakeTimers()
	render(
		<>
			<IconButton label="Undo" shortcut="Ctrl+Z" />
			<IconButton label="Redo" />
			<TooltipHost />
		</>,
	)
	// Gives `undefined` when there is no tip. `textContent` joins the label and the shortcut
	// without a space, hence "UndoCtrl+Z" below.
	const tip = () => screen.queryByRole('tooltip')?.textContent
	fireEvent.pointerOver(screen.getByRole('button', { name: 'Undo' }))
	expect(tip()).toBeUndefined()
	act(() => void vi.advanceTimersByTime(500))
	expect(tip()).toBe('UndoCtrl+Z')
	fireEvent.pointerOver(screen.getByRole('button', { name: 'Redo' }))
	// A tip is already in sight, so the next one needs no rest: 0 ms suffice, where the first was
	// given 500.
	act(() => void vi.advanceTimersByTime(0))
	expect(tip()).toBe('Redo')
	fireEvent.keyDown(document.body, { key: 'Escape' })
	expect(tip()).toBeUndefined()
	// Otherwise the tests that follow would run on a clock that stands still.
	vi.useRealTimers()
})

test('a field saves what was typed when it is left or disappears, once', () => {
	const onSave = vi.fn()
	const { unmount } = render(<SavedInput stored="old" onSave={onSave} />)
	const field = screen.getByRole('textbox')
	// Nothing was typed yet, so this blur must save nothing. The first recorded call is "new".
	fireEvent.blur(field)
	fireEvent.change(field, { target: { value: 'new' } })
	fireEvent.blur(field)
	expect(onSave.mock.calls).toEqual([['new']])
	// This text never gets a blur. Only the unmount can save it.
	fireEvent.change(field, { target: { value: 'newer' } })
	unmount()
	expect(onSave.mock.calls).toEqual([['new'], ['newer']])

	// One change is followed by two blurs and an unmount, yet adds only the third call. `stored`
	// stays empty throughout, so comparing the text with it wouldn't stop a second save.
	const left = render(<SavedInput stored="" onSave={onSave} />)
	fireEvent.change(screen.getByRole('textbox'), { target: { value: 'last' } })
	fireEvent.blur(screen.getByRole('textbox'))
	fireEvent.blur(screen.getByRole('textbox'))
	left.unmount()
	expect(onSave).toHaveBeenCalledTimes(3)

	// `read` turns "-5" into the empty text, which equals `stored`. The field then shows the empty
	// text, and the count stays at 3.
	render(<SavedInput stored="" read={(typed) => typed.replace('-5', '')} onSave={onSave} />)
	const limit = screen.getByRole<HTMLInputElement>('textbox')
	fireEvent.change(limit, { target: { value: '-5' } })
	fireEvent.blur(limit)
	expect([limit.value, onSave.mock.calls.length]).toEqual(['', 3])
})

// By CommonMark's rules, `**` between a punctuation mark and a letter doesn't close strong text,
// which would leave "**主题：**雨" with its asterisks. The single tildes in "3~5" and "10~15" are
// ranges and must not strike out what lies between them.
test('marks of Markdown count beside Chinese, also next to its punctuation', () => {
	const { container } = render(
		<Markdown text={'**主题：**雨中的灯塔\n~~“旧”~~新 **Theme:** rain\n每天3~5次，每次10~15分钟'} />,
	)
	const texts = (tag: string) => [...container.querySelectorAll(tag)].map((element) => element.textContent)
	expect(texts('strong')).toEqual(['主题：', 'Theme:'])
	expect(texts('del')).toEqual(['“旧”'])
	expect(container.textContent).not.toMatch(/[*]|~~/)
	expect(container.textContent).toContain('每天3~5次，每次10~15分钟')
})

test('long data in a text holds nothing up, and a long text still has its table and its links', () => {
	// One piece has 50 characters, so 5000 of them after a bracket that is never closed make
	// 250,000. The parser mustn't get stuck looking for the end of a link.
	const shot = '{"id":"S1","words":"The keeper looks at the sea"},'
	const rows = '| 1 | www.example.com |\n'.repeat(10)
	const { container } = render(<Markdown text={`| Shot | Page |\n|---|---|\n${rows}\n[${shot.repeat(5000)}`} />)
	// Ten rows with one bare address each give ten links, so the long tail doesn't cost the table
	// its formatting.
	expect(container.querySelectorAll('td a')).toHaveLength(10)
})

test('a text shows the pictures that it holds itself; links lead to none of them', () => {
	const sun = 'data:image/png;base64,iVBORw0KGgo='
	const { container } = render(<Markdown text={`![The sun](${sun}) [The sun](${sun})`} />)
	expect(container.querySelector('img')?.src).toBe(sun)
	// Reads the attribute, because the `href` property would resolve an empty address to that of
	// the page.
	expect(container.querySelector('a')?.getAttribute('href')).toBe('')
})
