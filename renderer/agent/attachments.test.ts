// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { attachFiles } from './attachments'
import { useDraft } from './prompts'

const file = (name: string, content = 'x', type = 'text/plain') => new File([content], name, { type })
const files = (count: number, from = 0) => Array.from({ length: count }, (_, index) => file(`${from + index}.txt`))
const names = () => useDraft.getState().attachments.map(({ name }) => name)

beforeEach(() => useDraft.setState({ text: '', attachments: [] }))

test('up to 20 files are attached, and none that is there already', async () => {
	await attachFiles(files(18))
	// With 18 files held, only `0.txt` and `18.txt` are read before the limit of 20 stops the
	// loop. `0.txt` is then dropped as a duplicate, which leaves 19.
	await attachFiles([file('0.txt'), ...files(5, 18)])
	expect(names()).toEqual(files(19).map(({ name }) => name))
	// Room is left for one of the five.
	await attachFiles(files(5, 30))
	expect(names()).toHaveLength(20)
})

test('what could not be sent is left out, and said', async () => {
	// An empty file has no data after the comma of its data URL, so it counts as unreadable. A
	// missing type gets a general one.
	await attachFiles([file('empty.txt', ''), file('cat.png', 'x', '')])
	expect(useDraft.getState().attachments).toEqual([
		{ name: 'cat.png', mimeType: 'application/octet-stream', data: btoa('x') },
	])
	expect(useWorkspace.getState().toast?.message).toContain('empty.txt')
	// One byte above the limit.
	await attachFiles([file('film.mp4', 'x'.repeat(15_000_001))])
	expect(names()).toEqual(['cat.png'])
	expect(useWorkspace.getState().toast?.message).toContain('film.mp4')
})
