// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { createElement } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { blankShot, type CanvasNode, type ParsedShot, type ScriptRecord } from '#shared'
import { answerPages } from '../../tests/answerPages'
import { useCanvas } from '../canvas/store'
import { edit, restartHistory, stepBack, stepForward } from '../canvas/workspace/steps'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { mainQueryClient } from '../core/answers'
import { LocaleProvider } from '../core/locale'
import { ToastHost } from '../ui'
import { queryCatalog } from './queryCatalog'
import { changeShots, deleteShot, replaceShots, shotsNow, shownDraft } from './shotEdits'
import { moveByOffset } from './shotLists'

const PROJECT = { projectId: 'default' }
const shot = (desc: string, number?: number): ParsedShot => ({ ...blankShot(), desc, number })
const scene = { index: 0, shots: [shot('a', 1), shot('b', 2), shot('c', 3)] }
const shown = () => shotsNow('S01')!.map(({ number, desc }) => `${number} ${desc}`)

/**
 * Returns whether the press was taken: `true` means the shots' own undo handled the key, `false`
 * that it was left to others.
 */
const pressUndo = (target: EventTarget = document.body) => {
	const press = new KeyboardEvent('keydown', { key: 'z', ctrlKey: true, bubbles: true, cancelable: true })
	target.dispatchEvent(press)
	return press.defaultPrevented
}

let pages: ReturnType<typeof answerPages>
beforeEach(() => {
	restartHistory()
	pages = answerPages({ project: { setShots: () => ({}) as never } })
	const script = { id: 's', updatedAt: 1, result: { scenes: [scene] } } as unknown as ScriptRecord
	mainQueryClient.setQueryData(queryCatalog.script.latestForProject.queryKey(PROJECT), script)
	// Has to be there even though it is empty: `showShots` changes nothing on the page while no
	// stored shots are in the cache.
	mainQueryClient.setQueryData(queryCatalog.project.getShots.queryKey(PROJECT), {})
	// The last number given in S01. A shot without a number therefore becomes 4, even if 2 has
	// been deleted meanwhile.
	mainQueryClient.setQueryData(queryCatalog.project.getShotNumbers.queryKey(PROJECT), { S01: 3 })
})

test('the key for undo takes back one change after the other, then it is the canvas again', async () => {
	deleteShot('S01', scene.shots[1]!)
	await replaceShots('S01', [shot('new')])
	expect(shown()).toEqual(['4 new'])
	const field = document.body.appendChild(document.createElement('textarea'))
	// Inside a text field the key belongs to the field, so the shots must stay as they are.
	expect(pressUndo(field)).toBe(false)

	expect(pressUndo()).toBe(true)
	await vi.waitFor(() => expect(shown()).toEqual(['1 a', '3 c']))
	changeShots('S01', (shots) => shots.with(1, { ...shots[1]!, desc: 'typed since' }))
	// The newest change was made on the canvas, so the canvas takes it back first.
	expect(pressUndo()).toBe(false)
	expect([stepBack(), shown()]).toEqual([true, ['1 a', '3 c']])
	expect(pressUndo()).toBe(true)
	await vi.waitFor(() => expect(shown()).toEqual(['1 a', '2 b', '3 c']))
	expect(pressUndo()).toBe(false)
})

test('what people change of shots are undo steps of the canvas, in the order of all; what is typed at a go is one', () => {
	// Changes whichever shot is first at that moment. After the move below that is shot 2, not
	// shot 1.
	const describe = (desc: string) => changeShots('S01', (shots) => shots.with(0, { ...shots[0]!, desc }))
	edit({ nodes: [{ id: 'n' } as CanvasNode] })
	// Takes `a` from index 0 to index 2, which gives b, c, a. The numbers move along with the
	// shots: 2, 3, 1.
	changeShots('S01', (shots) => moveByOffset(shots, 0, 2))
	edit({ nodes: [] })
	const field = document.body.appendChild(document.createElement('textarea'))
	field.focus()
	// Three changes while one field keeps the focus make a single step, from `b` straight to
	// `fog`.
	for (const typed of ['f', 'fo', 'fog']) describe(typed)
	const another = document.body.appendChild(document.createElement('textarea'))
	another.focus()
	// The letter was deleted again, so there is nothing to undo.
	for (const typed of ['fogg', 'fog']) describe(typed)
	// Leaving the field ends the step, so `rain` becomes one of its own although it is typed into
	// the same field as `fog`.
	field.blur()
	field.focus()
	describe('rain')

	// The shots in their order, followed by the number of nodes on the canvas, so one string shows
	// both kinds of change.
	const steps = () => [...shown(), useCanvas.getState().nodes.length].join()
	// The nine changes above make exactly five steps: nodes added, shot moved, nodes removed,
	// `fog` and `rain`. Taken back from the newest, they leave the canvas empty and the shots as
	// parsed.
	const undone = Array.from({ length: 5 }, () => (stepBack() ? steps() : 'none'))
	const states = ['2 fog,3 c,1 a,0', '2 b,3 c,1 a,0', '2 b,3 c,1 a,1', '1 a,2 b,3 c,1', '1 a,2 b,3 c,0']
	expect(undone).toEqual(states)
	// Stepping forward starts from the fifth state, so that one is left out. The other four come
	// in reverse, and `rain` is last because it was the state before the first step back.
	expect(Array.from({ length: 5 }, () => (stepForward() ? steps() : 'none'))).toEqual([
		...states.slice(0, 4).toReversed(),
		'2 rain,3 c,1 a,0',
	])
})

test('what was changed in another project can be taken back once that is on screen again', async () => {
	deleteShot('S01', scene.shots[1]!)
	useWorkspace.setState({ projectId: 'other' })
	// The deletion belongs to the project that was left, so the key must not touch it while
	// `other` is open.
	expect(pressUndo()).toBe(false)
	// Without an id the open project is `default` again, the one whose answers `beforeEach` has
	// put into the cache.
	useWorkspace.setState({ projectId: undefined })
	expect(shown()).toEqual(['1 a', '3 c'])
	expect(pressUndo()).toBe(true)
	await vi.waitFor(() => expect(shown()).toEqual(['1 a', '2 b', '3 c']))
})

test('the button in the notice brings a shot back also after others were changed', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	render(createElement(ToastHost), { wrapper: LocaleProvider })
	deleteShot('S01', scene.shots[1]!)
	// Leaves 1, 4, 3 in the list: the new shot stands where the deleted one was.
	changeShots('S01', ([first, ...others]) => [{ ...first!, desc: 'typed since' }, shot('new'), ...others])
	fireEvent.click(await screen.findByText('Undo'))
	// Undo here doesn't restore the old list as a whole, which would lose the two later changes.
	// Shot 2 returns with its number, right behind shot 1 and before the new shot 4.
	expect(shown()).toEqual(['1 typed since', '2 b', '4 new', '3 c'])
})

test('another draft is shown once what was typed into the one before is stored', async () => {
	const next = { id: 'next', updatedAt: 2, result: { scenes: [] } } as unknown as ScriptRecord
	let store = () => {}
	// Keeps the edit unstored until `store()` is called. `store` gets its real function only once
	// `setShots` has been invoked.
	const setShots = () => new Promise<never>((resolve) => (store = () => resolve({} as never)))
	pages.answer({ project: { setShots }, scripts: { latestForProject: () => next } })
	changeShots('S01', () => [shot('typed', 1)])
	const query = queryCatalog.script.latestForProject.queryOptions(PROJECT)
	// With `staleTime: 0` the script is really read again; otherwise the copy in the cache could
	// count as fresh.
	const reading = mainQueryClient.fetchQuery({ ...query, staleTime: 0 })
	// Waits until all answers that aren't held back have arrived.
	await new Promise((resolve) => setTimeout(resolve))
	// The read of the new draft must wait for the pending edit, so the page still shows the script
	// that the typed shot belongs to.
	expect(shownDraft().scriptId).toBe('s')
	store()
	await reading
	expect(shownDraft().scriptId).toBe('next')
})
