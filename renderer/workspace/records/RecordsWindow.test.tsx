// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { JobStats, JobSummary } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { RecordsWindow } from './RecordsWindow'

test('a window that stayed open without a job shows those that have begun since, once people come back to it', async () => {
	const rows: JobSummary[] = []
	const stats = {
		successRate: 0,
		avgDurationMs: 0,
		totalCostUsd: 0,
		costByProvider: {},
		costByModel: {},
		costByMonth: [],
	}
	answerPages({
		jobs: { summarize: () => ({ rows: [...rows], total: rows.length }), stats: () => stats as unknown as JobStats },
	})
	render(
		<LocaleProvider>
			<RecordsWindow />
		</LocaleProvider>,
	)
	await screen.findByText('没有记录')
	rows.push({ id: 'j', type: 'image_gen', status: 'completed', modelId: 'painter', createdAt: 1 } as JobSummary)
	fireEvent.focus(window)
	expect(await screen.findByText('painter')).toBeTruthy()
})
