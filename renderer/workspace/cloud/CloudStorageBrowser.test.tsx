// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BucketFile, StorageConfigView } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { CloudStorageBrowser } from './CloudStorageBrowser'

const config = { id: 'c', kind: 'tos', name: 'Films', enabled: true, hasSecret: true } as StorageConfigView
const end = { nextCursor: null, stableUrls: true, urlExpiresAt: null }
const file: BucketFile = {
	...{ key: 'a/cat.png', name: 'cat.png', size: 1, lastModified: '', etag: '' },
	...{ mime: 'image/png', category: 'image', url: '', thumbUrl: null },
}

const uploads = vi.hoisted(() => ({ end: () => {} }))
vi.mock('./useTransfers', () => ({
	useTransfers(onBatchEnd: () => void) {
		uploads.end = onBatchEnd
		return { transfers: [], active: 0 }
	},
}))

beforeEach(() => {
	class Observer {
		observe() {}
		disconnect() {}
	}
	vi.stubGlobal('ResizeObserver', Observer)
	vi.stubGlobal('IntersectionObserver', Observer)
	localStorage.setItem('vellora:locale', 'en-US')
})
afterEach(cleanup)

const show = (query: string) =>
	render(
		<LocaleProvider>
			<CloudStorageBrowser visible query={query} onClearQuery={() => {}} />
		</LocaleProvider>,
	)

test('a search that stopped early without a match can go on', async () => {
	const cursors: unknown[] = []
	answerPages({
		storage: {
			listConfigs: () => [config],
			list: ({ prefix = '' }) => ({ configId: 'c', prefix, folders: [], files: [], ...end }),
			search({ prefix = '', query, cursor }) {
				cursors.push(cursor)
				const answer = { configId: 'c', prefix, query, scanned: 20_000, ...end }
				return cursor
					? { ...answer, files: [file], truncated: false }
					: { ...answer, files: [], truncated: true, nextCursor: 'next' }
			},
		},
	})
	show('cat')
	const wait = { timeout: 10_000 }
	fireEvent.click(await screen.findByRole('button', { name: 'Continue searching' }, wait))
	expect(await screen.findByText('Scanned 40,000 objects', {}, wait)).toBeTruthy()
	expect(screen.getByRole('status').textContent).toBe('Found 1 results in Root and sub-folders')
	expect(cursors.slice(-2)).toEqual([null, 'next'])
})

test('a search finds what was still on its way when it began', async () => {
	const files: BucketFile[] = []
	answerPages({
		storage: {
			listConfigs: () => [config],
			list: ({ prefix = '' }) => ({ configId: 'c', prefix, folders: [], files, ...end }),
			search: ({ prefix = '', query }) => ({
				configId: 'c',
				prefix,
				query,
				scanned: 1,
				files,
				truncated: false,
				...end,
			}),
		},
	})
	show('cat')
	const wait = { timeout: 10_000 }
	await screen.findByText('No files match “cat”', {}, wait)
	files.push(file)
	act(() => uploads.end())
	await vi.waitFor(() => expect(screen.getByRole('status').textContent).toMatch(/^Found 1 results/), wait)
})

test('folders stay when the next page of them fails', async () => {
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(500)
	answerPages({
		storage: {
			listConfigs: () => [config],
			list({ prefix = '', cursor }) {
				if (cursor) throw new Error('No line')
				return {
					configId: 'c',
					prefix,
					folders: [{ prefix: 'a/', name: 'Autumn' }],
					files: [],
					...end,
					nextCursor: 'b',
				}
			},
		},
	})
	show('')
	const wait = { timeout: 10_000 }
	fireEvent.click(await screen.findByRole('button', { name: 'Load more' }, wait))
	await screen.findByText('No line', {}, wait)
	expect(screen.getByText('Autumn')).toBeTruthy()
})

test('a folder is listed anew once the settings of its bucket have changed', async () => {
	const main = answerPages({
		storage: {
			listConfigs: () => [config],
			list() {
				throw new Error('Wrong secret')
			},
		},
	})
	show('')
	const wait = { timeout: 10_000 }
	await screen.findByText('Wrong secret', {}, wait)
	main.answer({
		storage: {
			listConfigs: () => [{ ...config, updatedAt: 'later' }],
			list: ({ prefix = '' }) => ({ configId: 'c', prefix, folders: [], files: [], ...end }),
		},
	})
	act(() => main.push('storage:changed'))
	await vi.waitFor(() => expect(screen.queryByText('Wrong secret')).toBeNull(), wait)
})
