import { copyFileSync, existsSync, renameSync, rmSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { folderMarkFile } from '../../core/paths'
import { isCopiedFolder, keepFolderMark } from './copiedFolder'
import { JobStore } from './jobStore'

const backup = `${folderMarkFile}.backup`

test.each<[string, (store: JobStore) => unknown, boolean]>([
	['as it was left', () => {}, false],
	['that was copied', () => copyFileSync(moveAside(), folderMarkFile), true],
	['over which an older copy was written', () => copyFileSync(backup, folderMarkFile), true],
	['with records that an earlier release has left elsewhere', (store) => store.markFolder(0), true],
])('is a data folder a copy? One %s', async (_, change, isCopy) => {
	rmSync(folderMarkFile, { force: true })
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
	await keepFolderMark(store)
	expect(isCopiedFolder(store)).toBe(false)
})

test('a folder is no copy after its first mark was cut off, by a kill or a full disk', async () => {
	rmSync(folderMarkFile, { force: true })
	const store = new JobStore(':memory:')
	const markFolder = store.markFolder.bind(store)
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
	renameSync(folderMarkFile, backup)
	return backup
}
