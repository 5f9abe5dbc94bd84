/*
 * Checks with a mocked `rename` that only Windows tries again, and only after a code that stands
 * for a file in use.
 */
import { rename } from 'node:fs/promises'
import { expect, test, vi } from 'vitest'
import { renameWhenFree } from './renameWhenFree'

vi.mock('node:fs/promises')

test.each([
	['win32', 'EPERM', 3],
	['win32', 'ENOSPC', 1],
	['linux', 'EPERM', 1],
])('on %s, a rename that is refused with %s is tried %i times', async (platform, code, tries) => {
	vi.spyOn(process, 'platform', 'get').mockReturnValue(platform as NodeJS.Platform)
	const refused = Object.assign(new Error(), { code })
	// After two refusals the mock gives `undefined`, which counts as success, so the third try
	// ends the loop.
	vi.mocked(rename).mockReset().mockRejectedValueOnce(refused).mockRejectedValueOnce(refused)
	await renameWhenFree('new', 'board').catch(() => {})
	expect(rename).toHaveBeenCalledTimes(tries)
})
