/*
 * Checks `oneAtATime` with four calls in a row: 'n' runs at once, while 'ne', 'neo' and 'neon'
 * share one later run that reads the latest word. Another call afterwards runs again.
 */
import { expect, test } from 'vitest'
import { oneAtATime } from './oneAtATime'

test('of the words that are typed while a search runs only the last is searched, and only its answer is shown', async () => {
	let word = ''
	const searched: string[] = []
	const shown: string[] = []
	const search = oneAtATime(async (isOutdated) => {
		const asked = word
		searched.push(asked)
		await Promise.resolve()
		if (!isOutdated()) shown.push(asked)
	})
	const answers = ['n', 'ne', 'neo', 'neon'].map((typed) => {
		word = typed
		return search()
	})
	await Promise.all(answers)
	expect([searched, shown]).toEqual([['n', 'neon'], ['neon']])
	await search()
	expect(shown).toEqual(['neon', 'neon'])
})
