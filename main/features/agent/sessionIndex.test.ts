/*
 * Checks how the stored conversations of a canvas are limited, titled and looked up. Both tests go
 * through the one index that `sessionIndex` holds, so they use separate canvases, `a` and `b`, and
 * entries of the first test still exist during the second.
 */
import { expect, test, vi } from 'vitest'
import {
	EXTERNAL_CLI,
	findLatestActiveSessionEntry,
	getActiveSessionEntry,
	listSessionEntries,
	newSessionEntry,
	openSessionEntry,
	patchSessionEntry,
} from './sessionIndex'

test('a canvas keeps its twenty latest conversations, and those from outside the app go first', async () => {
	const open = async (cliId: string, title: string) => {
		const entry = newSessionEntry(cliId, title)
		await openSessionEntry('a', entry)
		return entry
	}
	const first = await open('claude', 'first')
	for (let index = 0; index < 3; index++) await open(EXTERNAL_CLI, `External ${index}`)
	expect(await getActiveSessionEntry('a')).toEqual(first)
	// This makes 22 entries with `first` and the three external ones. Two are too many, so
	// External 0 and External 1 go, although `first` is older.
	for (let index = 0; index < 18; index++) await open('claude', `${index}`)
	const titles = async () => (await listSessionEntries('a')).map(({ title }) => title)
	expect((await titles()).slice(0, 3)).toEqual(['first', 'External 2', '0'])
	await open('claude', '18')
	// 18 has pushed out External 2. With no external entry left, 19 pushes out `first`.
	await open('claude', '19')
	expect((await titles()).slice(0, 2)).toEqual(['0', '1'])
	expect(await titles()).toHaveLength(20)
})

test('titles tell when, or what was said; the conversation used last is known', async () => {
	vi.useFakeTimers({ now: new Date(2026, 2, 5, 9, 7) })
	const entry = newSessionEntry('claude')
	vi.useRealTimers()
	expect(entry.title).toBe('New session 2026-03-05 09:07')
	// The extra second makes this entry newer than those of canvas `a`.
	await openSessionEntry('b', { ...entry, lastUsedAt: Date.now() + 1000 })
	expect(await patchSessionEntry('b', entry.id, { title: 'x'.repeat(80) })).toMatchObject({ title: 'x'.repeat(80) })
	// Only new entries have their titles cut to 60 characters; a patched title stays whole.
	expect(newSessionEntry('claude', 'x'.repeat(80)).title).toHaveLength(60)
	expect(await findLatestActiveSessionEntry()).toMatchObject({ canvasId: 'b', entry: { id: entry.id } })
	await expect(patchSessionEntry('b', 'gone', { title: 'x' })).rejects.toThrow('Session gone not found')
})
