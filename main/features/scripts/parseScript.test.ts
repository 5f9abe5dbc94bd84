/*
 * Runs parseScript and resegmentScene against a stub that stands for the text model. The stub
 * reads a scene's text back out of the prompt, notes it in `asked` and returns it as a single
 * shot, so a test sees both what was requested and whether any text got lost on the way. Through
 * `answer`, a test makes chosen texts fail, get cut off or throw. The expected counts of requests
 * rest on batches of three scenes.
 */
import { expect, test, vi } from 'vitest'
import type { generateJsonObject } from './generateJsonObject'
import { parseScript } from './parseScript'
import { resegmentScene } from './resegmentScene'

type Answer = Awaited<ReturnType<typeof generateJsonObject>>
const unusable: Answer = { success: false, raw: '', error: 'schema validation failed', isCutOff: false }
const cutOff: Answer = { ...unusable, isCutOff: true }

/** A model that says of a text what `answer` does, else names it in one shot. */
function model(answer: (body: string) => Answer | undefined = () => undefined) {
	const asked: string[] = []
	const generate = vi.fn(async ({ prompt = '' }: { prompt?: string }) => {
		const body = /\n(?:Body|Text):\n([\s\S]*)$/.exec(prompt)![1]!
		// Noted before `answer` runs, so requests that fail or throw are counted too.
		asked.push(body)
		const value = {
			heading: 'H',
			summary: body,
			characters: ['A'],
			location: '',
			timeOfDay: 'DAY',
			beats: [],
			shots: [body],
		}
		return answer(body) ?? { success: true, value }
	}) as unknown as typeof generateJsonObject
	return { asked, generate }
}

const seven = Array.from({ length: 7 }, (_, index) => `INT. ROOM ${index}\ntext ${index}`).join('\n')

// Seven scenes make batches of 3, 3 and 1, and progress is told once after each: 3/7 gives 43, 6/7
// gives 86.
test('scenes are asked for three at a time, and people see how far it is', async () => {
	const { asked, generate } = model((body) => (body === 'text 4' ? unusable : undefined))
	const seen: unknown[] = []
	const onProgress = async (progress: number) => void seen.push([progress, asked.length])
	const { scenes } = await parseScript(seven, { generate, onProgress })
	// The fifth is asked for twice.
	expect(seen).toEqual([[43, 3], [86, 7], [100, 8]]) // biome-ignore format: a pair a batch
	expect(scenes.map(({ shots }) => shots.length)).toEqual([1, 1, 1, 1, 0, 1, 1])
	// A scene that fails keeps its index, heading and text, so the scenes after it don't move up.
	expect(scenes[4]).toMatchObject({
		index: 4,
		heading: 'INT. ROOM 4',
		summary: '(parse failed)',
		text: 'INT. ROOM 4\ntext 4',
	})
})

test('episodes are told, and a title with nothing under it is no scene', async () => {
	const text = '第一集\nINT. A\na\n第二集\nINT. B\nb'
	const { scenes, episodes } = await parseScript(text, model())
	// Scenes are numbered after the bare episode titles have been dropped, so "INT. B" gets 1
	// although it is the fourth block.
	expect(scenes.map(({ index, epIndex }) => [index, epIndex])).toEqual([[0, 0], [1, 1]]) // biome-ignore format: pairs
	expect(episodes).toEqual([{ index: 0, title: '第一集' }, { index: 1, title: '第二集' }]) // biome-ignore format: a list
})

test('a scene too long for one answer is asked for in parts, cut between paragraphs', async () => {
	const paragraphs = ['one. one.', 'two', 'three', 'four four']
	// The whole text has 32 characters and its first two paragraphs have 14, so halving it once
	// isn't enough.
	const { asked, generate } = model((body) => (body.length > 12 ? cutOff : undefined))
	const { scenes } = await parseScript(`INT. A\n${paragraphs.join('\n\n')}`, { generate })
	expect(scenes).toHaveLength(1)
	expect(scenes[0]!.shots.join('\n\n')).toBe(paragraphs.join('\n\n'))
	expect(scenes[0]!.characters).toEqual(['A'])
	expect(asked[0]).toBe(paragraphs.join('\n\n'))

	const request = { projectId: '', sceneId: 'S01', sceneHeading: 'A', sceneText: paragraphs.join('\n') }
	expect((await resegmentScene(request, generate)).shots.join('\n')).toBe(request.sceneText)
	expect(await resegmentScene(request, model(() => unusable).generate)).toEqual({ shots: [] })
})

test('a parse that gives nothing fails with the first reason, at once when nobody answers', async () => {
	const refused = model((body) => {
		throw new Error(`Incorrect API key for ${body}`)
	})
	await expect(parseScript(seven, refused)).rejects.toThrow('Incorrect API key for text 0')
	// An error other than UnusableAnswerError in the whole first batch ends the parse there.
	// Unusable answers don't, so the next case goes through all seven scenes before it fails.
	expect(refused.asked).toHaveLength(3)
	await expect(
		parseScript(
			seven,
			model(() => unusable),
		),
	).rejects.toThrow('schema validation failed')
	await expect(parseScript(' \n', model())).rejects.toThrow('There is no text to parse')
})

test('a cancelled parse asks for nothing more', async () => {
	const { asked, generate } = model()
	const cancelling = new AbortController()
	const onProgress = async () => cancelling.abort(new Error('Cancelled by user'))
	await expect(parseScript(seven, { generate, onProgress, signal: cancelling.signal })).rejects.toThrow('Cancelled')
	expect(asked).toHaveLength(3)
})
