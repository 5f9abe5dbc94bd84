// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BucketFile, BucketListing, StorageConfigView } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { answerConfirm, useQuestions } from '../../ui/confirm'
import { CloudStorageBrowser } from './CloudStorageBrowser'

/**
 * The cast allows a config with just these fields. It must be enabled and have a secret, or else
 * the browser filters it out and shows no bucket.
 */
const config = { id: 'c', kind: 'tos', name: 'Films', enabled: true, hasSecret: true } as StorageConfigView
/**
 * What the last page of an answer says. A test that wants another page sets `nextCursor` after
 * spreading this.
 */
const end = { nextCursor: null, stableUrls: true, urlExpiresAt: null }
const file: BucketFile = {
	...{ key: 'a/cat.png', name: 'cat.png', size: 1, lastModified: '', etag: '' },
	...{ mime: 'image/png', category: 'image', url: '', thumbUrl: null },
}

/**
 * `vi.mock` is moved above the rest of the module, so what its factory uses must be hoisted as
 * well. The mock keeps the component's callback here, and a test can then end a batch of uploads
 * without any transfer.
 */
const uploads = vi.hoisted(() => ({ end: () => {} }))
vi.mock('./useTransfers', () => ({
	useTransfers(onBatchEnd: () => void) {
		uploads.end = onBatchEnd
		return { transfers: [], active: 0 }
	},
}))

// jsdom has no IntersectionObserver, which `LoadMore` constructs, so another observer class takes
// its name. The locale is fixed because the tests find elements by their English texts.
beforeEach(() => {
	vi.stubGlobal('IntersectionObserver', ResizeObserver)
	localStorage.setItem('vellora:locale', 'en-US')
})
afterEach(cleanup)

const show = (query: string) =>
	render(
		<LocaleProvider>
			<CloudStorageBrowser visible query={query} onClearQuery={() => {}} />
		</LocaleProvider>,
	)

test('a search that stopped early without a match can go on, also when the list comes after it', async () => {
	const cursors: unknown[] = []
	// Filled once the component asks for the list, so that the test decides when the listing
	// arrives.
	let answerList = (_listing: BucketListing) => {}
	answerPages({
		storage: {
			listConfigs: () => [config],
			list: () => new Promise((resolve) => (answerList = resolve)),
			search({ prefix = '', query, cursor }) {
				cursors.push(cursor)
				// Each of the two pages reports 20,000 scanned files, and the summary has to add
				// them up to 40,000. Only the second page, asked for with a cursor, holds the
				// match.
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
	// The listing is held back until the search has been told to go on. Its late arrival must
	// neither restart the search nor drop its pages.
	await act(async () => answerList({ configId: 'c', prefix: '', folders: [], files: [], ...end }))
	expect(await screen.findByText('Scanned 40,000 files', {}, wait)).toBeTruthy()
	expect(screen.getByRole('status').textContent).toBe('Found 1 result in Root and sub-folders')
	// Real time passes here, so that a stray third request would have shown up in `cursors` before
	// the check.
	await act(() => new Promise((resolve) => setTimeout(resolve, 400)))
	expect(cursors).toEqual([null, 'next'])
})

test('a search finds what was still on its way when it began', async () => {
	// Listing and search both answer with this same array, so a file pushed into it later is part
	// of their next answers.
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
	// Stands for the end of an upload. After it the search must ask again by itself, because the
	// query hasn't changed.
	act(() => uploads.end())
	await vi.waitFor(() => expect(screen.getByRole('status').textContent).toMatch(/^Found 1 result /), wait)
})

test('folders stay when the next page of them fails', async () => {
	// jsdom does no layout and reports a width of 0, so the elements are given one.
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(500)
	answerPages({
		storage: {
			listConfigs: () => [config],
			list({ prefix = '', cursor }) {
				// The first request has no cursor and gets the folder with the cursor `b`. The
				// second one brings that cursor and fails.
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

test('who deletes a folder or a file hears what is lost with it', async () => {
	vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(500)
	const removed: string[][] = []
	// Has the name and size of `file`. Once it is among the local assets, the warning that there
	// is no other copy must go.
	const copy = { name: 'cat.png', size: 1, mtime: '', mime: '', category: 'image', assetUrl: '' } as const
	const main = answerPages({
		storage: {
			listConfigs: () => [config],
			// One list of keys for each node. The first two lie in `a/` and name two different
			// files between them, while `b.png` is outside, so the question for the folder speaks
			// of 2.
			nodesShowing: () =>
				[['a/cat.png'], ['a/cat.png', 'a/dog.png'], ['b.png']].map((keys) => ({ keys, needsStorage: true })),
			list: ({ prefix = '' }) => ({
				configId: 'c',
				prefix,
				folders: [{ prefix: 'a/', name: 'a' }],
				files: [file],
				...end,
			}),
			listLocalAssets: () => [],
			remove({ keys }) {
				removed.push(keys)
				return { deleted: keys, failed: [] }
			},
		},
	})
	show('')
	const wait = { timeout: 10_000 }
	// The question is put only after some answers have come in, so this waits for it. Exactly one
	// may be waiting, which also shows that the one before was settled.
	const question = async () => {
		await vi.waitFor(() => expect(useQuestions.getState().waiting).toHaveLength(1))
		return useQuestions.getState().waiting[0]!.message
	}
	fireEvent.click(await screen.findByRole('button', { name: 'Delete folder a' }, wait))
	expect(await question()).toBe('Your canvases show 2 of these files.')
	await act(async () => answerConfirm(true))
	// A folder is removed by its prefix, with the slash at the end.
	expect(removed).toEqual([['a/']])

	fireEvent.click(screen.getByRole('button', { name: 'Select cat.png' }))
	const remove = () => fireEvent.click(screen.getByRole('button', { name: 'Delete 1' }))
	remove()
	expect(await question()).toBe('Your canvases show this file.\nVellora has no other copy of it.')
	await act(async () => answerConfirm(false))
	// Changes the answer between two deletions of the same file, which was kept because the first
	// question was declined.
	main.answer({ storage: { listLocalAssets: () => [copy] } })
	remove()
	expect(await question()).toBe('Your canvases show this file.')
	await act(async () => answerConfirm(false))
})

test('a file of the bucket is replaced only by those who say so', async () => {
	const sent: unknown[] = []
	answerPages({
		storage: {
			listConfigs: () => [config],
			list: ({ prefix = '' }) => ({ configId: 'c', prefix, folders: [], files: [], ...end }),
			pickFiles: () => ({ paths: ['/home/cat.png', '/home/dog.png'] }),
			// An error means that the key is free. So of the two picked files only `cat.png` would
			// replace something, and the question speaks of 1 file.
			head({ key }) {
				if (key !== 'cat.png') throw new Error('NoSuchKey')
				return { contentLength: 1, contentType: 'image/png', etag: '' }
			},
			upload({ paths, replacing }) {
				sent.push({ paths, replacing })
				return { batchId: 'b', uploads: [], skipped: [] }
			},
		},
	})
	show('')
	const upload = await screen.findByRole('button', { name: 'Upload' }, { timeout: 10_000 })
	// Declines first and agrees second. `sent` must then hold a single upload, which shows that
	// nothing was sent after the refusal.
	for (const agrees of [false, true]) {
		fireEvent.click(upload)
		await vi.waitFor(() => expect(useQuestions.getState().waiting[0]?.title).toMatch(/^Replace 1 file/))
		await act(async () => answerConfirm(agrees))
	}
	expect(sent).toEqual([{ paths: ['/home/cat.png', '/home/dog.png'], replacing: ['/home/cat.png'] }])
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
			// The id stays the same and only `updatedAt` differs, so the listing must depend on
			// more than the id to be asked for again.
			listConfigs: () => [{ ...config, updatedAt: 'later' }],
			list: ({ prefix = '' }) => ({ configId: 'c', prefix, folders: [], files: [], ...end }),
		},
	})
	// Announces the change as the main process would. The new answers alone wouldn't be noticed.
	act(() => main.push('storage:changed'))
	await vi.waitFor(() => expect(screen.queryByText('Wrong secret')).toBeNull(), wait)
})
