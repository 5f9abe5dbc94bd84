/*
 * Checks when the mark in a store still fits the files on the disk. The tests work on real files,
 * because the mark is hashed from inode numbers and a `ctime`, which only the file system can
 * change. They share `folderMarkFile` and `jobsDbFile`, so a test that needs a folder without a
 * mark removes the old one first.
 */
import { createHash } from 'node:crypto'
import { copyFileSync, existsSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { folderMarkFile, jobsDbFile } from '../../core/paths'
import { isCopiedFolder, keepFolderMark } from './copiedFolder'
import { JobStore } from './jobStore'
import { beginAnew } from './openJobsDatabase'

const backup = `${folderMarkFile}.backup`

test.each<[string, (store: JobStore) => unknown, boolean]>([
	['as it was left', () => {}, false],
	['that was copied', () => copyFileSync(moveAside(), folderMarkFile), true],
	['over which an older copy was written', () => copyFileSync(backup, folderMarkFile), true],
	['in which a backup program has put back only the database', () => replaceDatabase(), true],
	['with records that an earlier release has left elsewhere', (store) => store.markFolder(0), true],
])('is a data folder a copy? One %s', async (_, change, isCopy) => {
	rmSync(folderMarkFile, { force: true })
	// The store is in memory, so this empty file supplies the inode number that `readMark` hashes.
	writeFileSync(jobsDbFile, '')
	const store = new JobStore(':memory:')
	// The folder of an earlier release has no mark.
	expect(isCopiedFolder(store)).toBe(false)
	await keepFolderMark(store)
	copyFileSync(folderMarkFile, backup)
	// Tries again, because the clock of the file system may be too coarse.
	await vi.waitFor(async () => {
		await change(store)
		expect(isCopiedFolder(store)).toBe(isCopy)
	})
	// Marking a copy makes it a folder in its own right, so the next check no longer reports it.
	await keepFolderMark(store)
	expect(isCopiedFolder(store)).toBe(false)
})

test('the mark that the last release has stored counts, until it is replaced', async () => {
	writeFileSync(folderMarkFile, '')
	const { ino, ctimeMs } = statSync(folderMarkFile)
	// The clock of the file system may tick slowly.
	await vi.waitFor(() => {
		// Probes the clock with another file, because touching `folderMarkFile` would change the
		// `ctime` just read. Without a later tick, `keepFolderMark` could rewrite the file with
		// the same `ctime`, and `former` would still fit.
		writeFileSync(backup, '')
		expect(statSync(backup).ctimeMs).toBeGreaterThan(ctimeMs)
	})
	// Equals `hashMark()` without further numbers, so the inode number of the database isn't part
	// of it.
	const former = createHash('sha256').update(`${ino} ${ctimeMs}`).digest().readInt32BE()
	const store = new JobStore(':memory:')
	await store.markFolder(former)
	expect(isCopiedFolder(store)).toBe(false)
	await keepFolderMark(store)
	// A backup from before the update is put back.
	await store.markFolder(former)
	expect(isCopiedFolder(store)).toBe(true)
})

test('a folder is no copy after its damaged database was replaced', async () => {
	rmSync(jobsDbFile, { force: true })
	const store = new JobStore(jobsDbFile)
	await keepFolderMark(store)
	store.close()
	vi.spyOn(console, 'error').mockImplementation(() => {})
	beginAnew(jobsDbFile).close()
	expect(isCopiedFolder(store)).toBe(false)
	store.close()
})

test('a folder is no copy after its first mark was cut off, by a kill or a full disk', async () => {
	rmSync(folderMarkFile, { force: true })
	const store = new JobStore(':memory:')
	const markFolder = store.markFolder.bind(store)
	// The first call finds no file and stores `BEING_MARKED`. The second comes after the file was
	// written and throws, so `BEING_MARKED` stays in the store.
	const cutOff = vi.spyOn(store, 'markFolder').mockImplementation(async (mark) => {
		if (existsSync(folderMarkFile)) throw new Error('Cut off')
		await markFolder(mark)
	})
	await expect(keepFolderMark(store)).rejects.toThrow('Cut off')
	expect(isCopiedFolder(store)).toBe(false)
	cutOff.mockRestore()
	await keepFolderMark(store)
	expect(isCopiedFolder(store)).toBe(false)
})

function moveAside(): string {
	// The moved file keeps its inode number, so the copy that takes its place must get another.
	renameSync(folderMarkFile, backup)
	return backup
}

/** As such programs do: the copy is complete before it takes the place of the file. */
function replaceDatabase(): void {
	copyFileSync(jobsDbFile, `${jobsDbFile}.new`)
	renameSync(`${jobsDbFile}.new`, jobsDbFile)
}
