// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { BucketListing, TransferEvent } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { formatBytes } from '../../core/formatBytes'
import { prefixBreadcrumbs } from './cloudAsset'
import { useCloudListing } from './useCloudListing'
import { type TransferRecord, withEvent } from './useTransfers'

// The rows sit at the edges of the format: 1023 still counts in bytes, 10 KB has no decimal while
// 1.5 KB has one, and 1024 ** 5 stays in TB because no larger unit follows.
test.each([
	[1023, '1023 B'],
	[1536, '1.5 KB'],
	[10_240, '10 KB'],
	[1_048_576, '1.0 MB'],
	[5 * 1024 ** 3, '5.0 GB'],
	[1024 ** 5, '1024 TB'],
])('%d bytes are %s', (bytes, text) => {
	expect(formatBytes(bytes)).toBe(text)
})

// The slash at the end of `a/b/` must not add an empty folder, and each prefix keeps its own
// slash.
test('the way to a folder starts at the root', () => {
	expect(prefixBreadcrumbs('a/b/')).toEqual([
		{ prefix: '' },
		{ label: 'a', prefix: 'a/' },
		{ label: 'b', prefix: 'a/b/' },
	])
})

test('each upload has one row, which only its own events change', () => {
	const [a, b] = [
		{ uploadId: 'a', batchId: 'x' },
		{ uploadId: 'b', batchId: 'x' },
	]
	// The first event comes before its upload is queued, so it finds no row and must leave no
	// trace. The later error keeps the 3 bytes that had been loaded.
	const events: Exclude<TransferEvent, { kind: 'batch-done' }>[] = [
		{ kind: 'progress', ...a, loaded: 1, total: 9 },
		{ kind: 'queued', ...a, name: 'a.png', key: 'a.png', total: 9 },
		{ kind: 'queued', ...b, name: 'b.png', key: 'b.png', total: 5 },
		{ kind: 'progress', ...a, loaded: 3, total: 9 },
		{ kind: 'done', ...b, key: 'b.png', size: 5, etag: '' },
		{ kind: 'error', ...a, message: 'No room' },
	]
	// `toEqual` ignores keys that are `undefined`, so the row of `b` matches although `done` sets
	// its `message` to that.
	expect(events.reduce(withEvent, [] as readonly TransferRecord[])).toEqual([
		{ uploadId: 'a', name: 'a.png', total: 9, loaded: 3, status: 'error', message: 'No room' },
		{ uploadId: 'b', name: 'b.png', total: 5, loaded: 5, status: 'done' },
	])
})

test('a folder that was left before its answer came never shows up in another', async () => {
	// Holds, for each prefix, the function that answers its request, so the test decides the order
	// of the answers.
	const answers = new Map<string, () => void>()
	const page = (prefix: string): BucketListing => {
		const file = {
			key: `${prefix}a`,
			name: 'a',
			size: 1,
			lastModified: '',
			etag: '',
			mime: '',
			url: '',
			thumbUrl: null,
		}
		const end = { nextCursor: null, stableUrls: true, urlExpiresAt: null }
		return { configId: 'c', prefix, folders: [], files: [{ ...file, category: 'doc' }], ...end }
	}
	answerPages({
		storage: { list: ({ prefix = '' }) => new Promise((resolve) => answers.set(prefix, () => resolve(page(prefix)))) },
	})
	const { result: listing } = renderHook(() => useCloudListing())
	// Each step has its own `act`, so the effect that sends the request has run before the next
	// step looks for its answer.
	await act(async () => listing.current.navigate('slow/'))
	await act(async () => listing.current.navigate('quick/'))
	await act(async () => answers.get('quick/')!())
	// Arrives last but belongs to the older request, so `usePagedAnswer` has to drop it.
	await act(async () => answers.get('slow/')!())
	expect(listing.current).toMatchObject({ prefix: 'quick/', files: [{ key: 'quick/a' }], loading: false })
})
