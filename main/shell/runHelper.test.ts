import { expect, test } from 'vitest'
import { runHelper } from './runHelper'

test('a dialog that is still open when the app ends goes with it', async () => {
	const others = process.listeners('exit')
	const dialog = runHelper('sleep', ['60'])
	for (const listener of process.listeners('exit')) if (!others.includes(listener)) listener(0)
	expect(await dialog).toMatchObject({ code: 1 })
	expect(process.listeners('exit')).toEqual(others)
})
