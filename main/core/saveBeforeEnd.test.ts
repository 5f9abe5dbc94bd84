/*
 * Lets a real write fail for good and checks both ways out of the loop in `saveBeforeEnd`: the
 * user's answer, and a dialog that can't be shown. The failed write stays pending, so the second
 * call meets the same failure again.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { replaceFileInTheEnd } from './keptWrites'
import { saveBeforeEnd } from './saveBeforeEnd'

/**
 * `vi.mock` is moved above the imports, so its factory can only use variables that `vi.hoisted`
 * has made even earlier.
 */
const question = vi.hoisted(() => vi.fn())
vi.mock('./desktop', () => ({ dialogs: () => ({ question }) }))

test('the app ends with unsaved changes when its user says so, or when nobody can be asked', async () => {
	const log = vi.spyOn(console, 'error').mockImplementation(() => {})
	const path = join(process.env.VELLORA_USER_DATA!, 'board.json')
	mkdirSync(path) // A file can't replace a folder, so the write fails.
	await expect(replaceFileInTheEnd(path, 'drawn')).rejects.toThrow()
	log.mockClear()

	const [tryAgain, quitAnyway] = [0, 1]
	question.mockResolvedValueOnce(tryAgain).mockResolvedValueOnce(quitAnyway)
	await saveBeforeEnd()
	expect(question).toHaveBeenCalledTimes(2)
	expect(log).not.toHaveBeenCalled()

	question.mockRejectedValueOnce(new Error('No dialog can be shown'))
	await saveBeforeEnd()
	expect(log).toHaveBeenCalledExactlyOnceWith(
		expect.stringContaining('The last changes may be lost'),
		expect.any(Error),
	)
})
