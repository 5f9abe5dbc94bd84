/*
 * Runs readScenes on drafts made by toDraft, with a stub that stands for the text model. The stub
 * takes the scene's text from the prompt, notes it in `asked` and returns it as one shot unless
 * `answer` decides otherwise. Most cases count requests, because the rules at stake are when a
 * scene is asked for again, when it is cut into parts and when the run stops. The last two cases
 * leave the stub aside: one looks at the prompt itself, the other at the choice of a provider.
 */
import { expect, test, vi } from 'vitest'
import { registerVendorAdapters, TemporaryError, VendorRefusal } from '#ai'
import { blankShot } from '#shared'
import { setRoute } from '../providers/routes'
import { upsertProvider } from '../providers/store'
import { chooseTextModel } from '../providers/textModel'
import { toDraft } from './draft'
import type { generateJsonObject } from './generateJsonObject'
import { readScenes } from './readScenes'
import { resegmentScene } from './resegmentScene'
import { buildScenePrompt } from './scriptSchema'

type Answer = Awaited<ReturnType<typeof generateJsonObject>>
const unusable: Answer = { success: false, raw: '', error: 'schema validation failed', isCutOff: false }
const cutOff: Answer = { ...unusable, isCutOff: true }

/** A model that answers with the result of `answer`. If that is `undefined`, the text becomes one shot. */
function model(answer: (body: string) => Answer | undefined = () => undefined) {
	const asked: string[] = []
	// Being async, it turns an error thrown by `answer` into a rejected promise, which the `catch`
	// in readScene needs in order to try again.
	const generate = vi.fn(async ({ prompt = '' }: { prompt?: string }) => {
		// The match runs to the end of the prompt, so this only works while the text comes last. A
		// resegment request with wishes would have them counted as text.
		const body = /\n(?:Body|Text):\n([\s\S]*)$/.exec(prompt)![1]!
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

const seven = toDraft(Array.from({ length: 7 }, (_, index) => `INT. ROOM ${index}\ntext ${index}`).join('\n')).scenes

test('scenes are asked for three at a time, and each is told of as soon as it is read', async () => {
	const { asked, generate } = model((body) => (body === 'text 4' ? unusable : undefined))
	const seen: unknown[] = []
	// Notes how many requests had been made by then and how many scenes had been read.
	const onProgress = async (progress: number, { length }: object[]) => void seen.push([progress, asked.length, length])
	// Progress counts failed scenes as well. When "text 4" fails, it rises from 71 to 86 while the
	// list stays at five scenes.
	const read = await readScenes(seven, { generate, onProgress })
	// The fifth scene fails twice and is left out.
	expect(seen).toEqual([[14, 3, 1], [29, 3, 2], [43, 3, 3], [57, 7, 4], [71, 7, 5], [86, 7, 5], [100, 8, 6]]) // biome-ignore format: one a scene
	expect(read.map(({ text }) => text)).toEqual(seven.toSpliced(4, 1).map(({ text }) => text))
})

test('a scene is asked for once more when the vendor or the line has failed, but not when it is refused', async () => {
	// Both scenes are read in one batch and take one failure each from this shared list. Each then
	// succeeds at its second try, which makes four requests. The refusal has no kind, so its
	// status of 500 decides that it may pass.
	const failures = [new TemporaryError('fetch failed'), new VendorRefusal('Oops', undefined, undefined, 500)]
	const { asked, generate } = model(() => {
		const failure = failures.shift()
		if (failure) throw failure
		return undefined
	})
	expect(await readScenes(seven.slice(0, 2), { generate })).toHaveLength(2)
	expect(asked).toHaveLength(4)
	const refused = model((body) => {
		throw new VendorRefusal(`Incorrect API key for ${body}`, undefined, undefined, 401)
	})
	await expect(readScenes(seven, refused)).rejects.toThrow('Incorrect API key for text 0')
	// One request for each scene of the first batch: a 401 isn't tried again, and the remaining
	// four scenes are never asked for.
	expect(refused.asked).toHaveLength(3)
})

test('a scene too long for one answer is asked for in parts, cut between paragraphs', async () => {
	const paragraphs = ['one. one.', 'two', 'three', 'four four']
	const { asked, generate } = model((body) => (body.length > 12 ? cutOff : undefined))
	const scenes = await readScenes(toDraft(`INT. A\n${paragraphs.join('\n\n')}`).scenes, { generate })
	expect(scenes).toHaveLength(1)
	expect(scenes[0]!.shots.join('\n\n')).toBe(paragraphs.join('\n\n'))
	expect(scenes[0]!.characters).toEqual(['A'])
	expect(asked[0]).toBe(paragraphs.join('\n\n'))

	// Text without a heading, paragraphs or full stops. At 26 characters it is over the stub's
	// limit of 12, so it has to be cut between words, and joining the shots with spaces must give
	// it back.
	const dictated = (await readScenes(toDraft('who speaks writes no stops').scenes, { generate }))[0]!
	expect([scenes[0]!, dictated].map(({ isUntitled }) => isUntitled)).toEqual([false, true])
	expect(dictated.shots.join(' ')).toBe('who speaks writes no stops')

	const request = { projectId: '', sceneId: 'S01', sceneHeading: 'A', sceneText: paragraphs.join('\n') }
	expect((await resegmentScene(request, generate)).shots.join('\n')).toBe(request.sceneText)
	expect(await resegmentScene(request, model(() => unusable).generate)).toEqual({ shots: [] })
})

test('a model that is cut off even at a single word is asked no more once the first scenes have failed', async () => {
	const { asked, generate } = model(() => cutOff)
	// Each body has four words, such as "text 0 four words". The requests for a scene go from four
	// words to two to one, and then the scene fails.
	const scenes = toDraft(seven.map(({ text }) => `${text} four words`).join('\n')).scenes
	await expect(readScenes(scenes, { generate })).rejects.toThrow()
	// Each of three scenes is halved twice.
	expect(asked).toHaveLength(9)
})

test('a screenplay that gives nothing fails with the first reason', async () => {
	await expect(
		readScenes(
			seven,
			model(() => unusable),
		),
	).rejects.toThrow('schema validation failed')
	// toDraft throws at once instead of returning a promise, so the call is wrapped in a function.
	expect(() => toDraft(' \n')).toThrow('There is no text to parse')
})

test('a run that is cancelled asks for nothing more', async () => {
	const { asked, generate } = model()
	const cancelling = new AbortController()
	// Called after each scene, but the three requests of the first batch are out by then. The
	// signal is looked at again before the second batch, which throws the reason given here.
	const onProgress = async () => cancelling.abort(new Error('Cancelled by user'))
	await expect(readScenes(seven, { generate, onProgress, signal: cancelling.signal })).rejects.toThrow('Cancelled')
	expect(asked).toHaveLength(3)
})

test('who says whether a shot still holds is told all that it takes from its scene', () => {
	// The red lamp stands only in `props`, and the body speaks of a blue one, so the prompt can
	// only have it from the list of present shots.
	const shot = { ...blankShot(), number: 1, desc: 'Mara waits', props: ['a red lamp'] }
	expect(buildScenePrompt({ heading: 'INT. A', lead: '', body: 'A blue lamp.', shots: [shot] })).toContain('a red lamp')
})

test('a screenplay that a chosen provider has begun to read goes to no other one', async () => {
	const write = vi.fn(async () => ({ text: '' }))
	registerVendorAdapters({ writer: { text: () => ({ generate: write }) } })
	const [own, paid] = ['own', 'paid'].map((id) => ({ id, type: 'writer', name: id, apiKey: 'key' }))
	for (const provider of [own!, paid!]) await upsertProvider(provider)
	// Makes "paid" the usual provider for text, the one that a silent fallback would reach.
	await setRoute({ task: 'text', providerId: 'paid', modelId: 'big' })
	const choice = { providerId: 'own', model: 'local' }
	const begun = await chooseTextModel(choice)
	expect(begun).toMatchObject(choice)
	await upsertProvider({ ...own!, enabled: false })
	// No `generate` is passed, so the real one runs. It must fail for the provider that was
	// switched off and not turn to "paid". Only a new choice, as in the last line, may land there.
	await expect(readScenes(seven, begun)).rejects.toThrow('own is switched off')
	expect(write).not.toHaveBeenCalled()
	expect(await chooseTextModel(choice)).toMatchObject({ providerId: 'paid' })
})
