// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { blankShot, frameKey, type ShotRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { mainQueryClient } from '../../core/answers'
import { LocaleProvider } from '../../core/locale'
import { useRunners } from '../../core/runners'
import { registerNodes } from '../../nodes'
import { buildChapterTree } from '../production/chapterTree'
import { decorateShots } from '../production/decorateShots'
import { BatchGenerateDialog } from './BatchGenerateDialog'

registerNodes()
afterEach(cleanup)

const record = (id: string) =>
	({
		id,
		desc: `What ${id} shows`,
		code: `EP01-S01-${id}`,
		scene: 'S01',
		chars: [],
		parsed: blankShot(),
	}) as unknown as ShotRecord
const records = ['a', 'b', 'c'].map(record)

function dialogWith(pictures: Record<string, string>, onConfirm: (shotIds: string[]) => void) {
	const openings = new Map(Object.entries(pictures))
	const frames = Object.fromEntries([...openings].map(([id, url]) => [id, { [frameKey(id, 0)]: url }]))
	const shots = decorateShots(records, { frames, films: [], refused: new Map(), openings })
	const chapters = buildChapterTree(shots, [], false)
	const rest = { ratio: '9:16', pending: false, onCancel() {}, onConfirm }
	return (
		<QueryClientProvider client={mainQueryClient}>
			<BatchGenerateDialog {...rest} shots={shots} chapters={chapters} scene="S01" />
		</QueryClientProvider>
	)
}

test('of pictures that are made anew, only those that were refused are sent again, but any can be chosen', async () => {
	localStorage.setItem('vellora:locale', 'en-US')
	localStorage.setItem('vellora:batch-pictures-only', 'true')
	answerPages({ project: { getAssets: () => ({}) }, jobs: { estimateCost: () => ({ priced: [] }) as never } })
	const sent: string[][] = []
	const show = (pictures: Record<string, string>) => dialogWith(pictures, (shotIds) => sent.push(shotIds.toSorted()))
	const { rerender } = render(show({ a: '1', b: '1' }), { wrapper: LocaleProvider })
	const tick = (name: string) => fireEvent.click(screen.getByRole('checkbox', { name: new RegExp(name) }))
	const confirm = () => fireEvent.click(screen.getByRole('button', { name: 'Generate' }))
	tick('Skip')
	tick('What a')
	tick('What b')
	confirm()
	rerender(show({ a: '2', b: '1', c: '2' }))
	confirm()
	rerender(show({ a: '2', b: '2', c: '2' }))
	tick('What b')
	confirm()
	expect(sent).toEqual([['a', 'b', 'c'], ['b'], ['b']])
})

test('who looks at what can be made anew, and goes on to films, has the same shots chosen', () => {
	localStorage.setItem('vellora:batch-pictures-only', 'true')
	answerPages({ project: { getAssets: () => ({}) } })
	let sent: string[] = []
	render(
		dialogWith({ a: '1', b: '1' }, (shotIds) => (sent = shotIds)),
		{ wrapper: LocaleProvider },
	)
	for (const name of [/^Skip/, /^Pictures only/]) fireEvent.click(screen.getByRole('checkbox', { name }))
	fireEvent.click(screen.getByRole('button', { name: 'Generate' }))
	expect(sent.toSorted()).toEqual(['a', 'b', 'c'])
})

test('whoever has nobody to make films is offered pictures alone, once that is known', async () => {
	localStorage.removeItem('vellora:batch-pictures-only')
	useRunners.setState({ providers: undefined, routes: {} }, true)
	let answer = () => {}
	const asked = new Promise<void>((resolve) => (answer = resolve))
	answerPages({
		project: { getAssets: () => ({}) },
		providers: { list: () => [], tasks: () => ({}) },
		routes: { resolve: () => asked.then(() => Promise.reject(new Error('Nobody'))) },
	})
	render(
		dialogWith({}, () => {}),
		{ wrapper: LocaleProvider },
	)
	expect(screen.queryByText('Batch generate pictures')).toBeNull()
	answer()
	expect(await screen.findByText('Batch generate pictures')).toBeTruthy()
})
