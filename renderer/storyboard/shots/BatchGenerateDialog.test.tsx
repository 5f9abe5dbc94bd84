// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, onTestFinished, test } from 'vitest'
import { blankShot, type ShotRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { mainQueryClient } from '../../core/answers'
import { LocaleProvider } from '../../core/locale'
import { useRunners } from '../../core/runners'
import { registerNodes } from '../../nodes'
import { buildChapterTree } from '../production/chapterTree'
import { decorateShots } from '../production/decorateShots'
import type { ShotFilm } from '../production/finishedMedia'
import { BatchGenerateDialog } from './BatchGenerateDialog'

registerNodes()
afterEach(cleanup)

const record = { id: 'a', desc: 'Rain', code: 'EP01-S01-001', scene: 'S01', chars: [], parsed: blankShot() }

const jobs = { estimateCost: () => ({ priced: false }) as never }

/**
 * Returns the element instead of rendering it, so that a test can pass other films to a dialog
 * that is already open. Everything else known of the shot is empty, so only `films` makes a
 * difference.
 */
function dialogWith(films: ShotFilm[] = []) {
	const nothing = {
		frames: {},
		filmed: new Set<string>(),
		openings: new Map(),
		formerFilms: new Map(),
		filmFrames: new Map(),
	}
	const known = { ...nothing, films, drawn: new Set<string>() }
	const shots = decorateShots([record as unknown as ShotRecord], known)
	const rest = { ratio: '9:16', pending: false, onCancel() {}, onConfirm() {} }
	return (
		<QueryClientProvider client={mainQueryClient}>
			<BatchGenerateDialog {...rest} shots={shots} chapters={buildChapterTree(shots, [], false)} scene="S01" />
		</QueryClientProvider>
	)
}
const showDialog = (films?: ShotFilm[]) => render(dialogWith(films), { wrapper: LocaleProvider })

test('whoever has nobody to make films is offered pictures alone, once that is known', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	// `true` replaces the whole state of the store, so no providers or routes found in an earlier
	// test remain.
	useRunners.setState({ providers: undefined, routes: {} }, true)
	let answer = () => {}
	// Holds the route's answer back until `answer()` is called. It then turns into a rejection,
	// which together with the empty list of providers means that nobody can make films.
	const asked = new Promise<void>((resolve) => (answer = resolve))
	answerPages({
		jobs,
		project: { getAssets: () => ({}) },
		providers: { list: () => [], tasks: () => ({}) },
		routes: { resolve: () => asked.then(() => Promise.reject(new Error('Nobody'))) },
	})
	showDialog()
	// While the answer is pending the dialog must not claim yet that only pictures are possible.
	expect(screen.queryByText('Batch generate pictures')).toBeNull()
	answer()
	expect(await screen.findByText('Batch generate pictures')).toBeTruthy()
})

test('who wants pictures alone for one project is offered films in the next', () => {
	// The store outlives the test, so the project is reset even if an expectation fails.
	onTestFinished(() => useWorkspace.setState({ projectId: undefined }))
	answerPages({ project: { getAssets: () => ({}) }, jobs })
	useRunners.setState({ providers: undefined, routes: {} }, true)
	// Removes the dialog and mounts a new one for each project, so a tick that shows up again must
	// have been kept outside the component.
	const isTicked = (projectId: string) => {
		cleanup()
		useWorkspace.setState({ projectId })
		showDialog()
		return screen.getByRole('checkbox', { name: 'Pictures only' }).getAttribute('aria-checked')
	}
	expect(isTicked('book')).toBe('false')
	fireEvent.click(screen.getByRole('checkbox', { name: 'Pictures only' }))
	// `film` starts unticked although `book` was ticked just before, and going back to `book`
	// finds its tick again.
	expect(['film', 'book'].map(isTicked)).toEqual(['false', 'true'])
})

test('a shot whose film fails while the dialog is open is offered again', () => {
	answerPages({ project: { getAssets: () => ({}) }, jobs })
	useRunners.setState({ providers: undefined, routes: {} }, true)
	const film = (status: ShotFilm['status']) => [{ shotId: 'a', jobId: 'f', status }] as ShotFilm[]
	const { container, rerender } = showDialog(film('queued'))
	// Searches the whole document, as the dialog need not be inside the container. The `b` element
	// holds the number of shots on offer.
	const offered = () => container.ownerDocument.querySelector('[role="dialog"] b')?.textContent
	expect(offered()).toBe('0')
	// Updates the same open dialog. The count goes from 0 to 1, so it has to follow the films and
	// can't be fixed when the dialog opens.
	rerender(dialogWith(film('failed')))
	expect(offered()).toBe('1')
})
