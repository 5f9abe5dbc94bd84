// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { type JobStats, type JobSummary, reasonText } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { RecordsWindow } from './RecordsWindow'

// Unmounts what a test has rendered, so that the queries of the next one don't find it.
afterEach(cleanup)

// Checks both ways in which an open window learns of new jobs: the focus event and a published job
// event.
test('a window that stayed open without a job shows those that have begun since, once it hears of them or people come back', async () => {
	// `begin` adds to this array later, and `summarize` answers with a copy, so an answer already
	// given doesn't change with it.
	const rows: JobSummary[] = []
	// Has only the fields that the figures compute with or iterate over. The plain counts are
	// missing, hence the cast.
	const stats = {
		successRate: 0,
		avgDurationMs: 0,
		totalCostUsd: 0,
		costByProvider: {},
		costByModel: {},
		costByMonth: [],
	}
	const pages = answerPages({
		jobs: { summarize: () => ({ rows: [...rows], total: rows.length }), stats: () => stats as unknown as JobStats },
	})
	render(
		<LocaleProvider>
			<RecordsWindow />
		</LocaleProvider>,
	)
	// Waits for the empty state, so that the first job begins only after the first answer was
	// shown.
	await screen.findByText('没有记录')
	const begin = (modelId: string) =>
		rows.push({ id: modelId, type: 'image_gen', status: 'completed', modelId, createdAt: 1 } as JobSummary)
	begin('painter')
	fireEvent.focus(window)
	expect(await screen.findByText('painter')).toBeTruthy()
	begin('sculptor')
	// No focus event this time, so only the published event can bring the new row. It gets more
	// time than the usual second.
	pages.publish('jobs.events', [{ jobId: 'sculptor', phase: 'completed' }])
	expect(await screen.findByText('sculptor', {}, { timeout: 5000 })).toBeTruthy()
})

test('a record begins with its prompt, and unfolded it shows all that was made', async () => {
	const job = { id: 'j', type: 'image_gen', status: 'completed', createdAt: 1, attempts: 0 } as JobSummary
	const assetUrls = ['a', 'b', 'c'].map((name) => `vellora-asset://asset/${name}.png`)
	// The first file is named twice, yet three pictures are expected below, so this also covers
	// the removal of duplicates.
	const result = { assetUrl: assetUrls[0], assetUrls }
	answerPages({
		jobs: {
			summarize: () => ({ rows: [{ ...job, prompt: 'A fox', pictureUrl: assetUrls[0] }], total: 1 }),
			get: () => ({ ...job, progress: 100, input: {}, result }),
		},
	})
	const { container } = render(
		<LocaleProvider>
			<RecordsWindow />
		</LocaleProvider>,
	)
	expect(await screen.findByText('A fox')).toBeTruthy()
	fireEvent.click(container.querySelector('li [aria-expanded]')!)
	// The thumbnail in the row has an empty alt text and isn't counted.
	expect(await screen.findAllByAltText('生成结果')).toHaveLength(3)
})

test('only what its vendor had taken may still be charged once it is cancelled', async () => {
	const failed = { type: 'image_gen', status: 'failed', createdAt: 1 } as JobSummary
	const error = reasonText('cancelled')
	// Only the first has both the cancellation as its error and a vendor's task. The others lack
	// one of the two.
	const rows = [
		{ ...failed, id: 'taken', error, vendorTaskId: 'task-1' },
		{ ...failed, id: 'waiting', error },
		{ ...failed, id: 'refused', error: 'Too colourful', vendorTaskId: 'task-2' },
	]
	answerPages({ jobs: { summarize: () => ({ rows, total: 3 }) } })
	const { container } = render(
		<LocaleProvider>
			<RecordsWindow />
		</LocaleProvider>,
	)
	await screen.findByText('已取消，可能计费')
	// Takes the first status text in each row, which keeps the order of the rows and ignores
	// everything else in them.
	const states = [...container.querySelectorAll('li')].map((row) => /失败|已取消，可能计费/.exec(row.textContent!)?.[0])
	expect(states).toEqual(['已取消，可能计费', '失败', '失败'])
})
