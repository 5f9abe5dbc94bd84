import { expect, test, vi } from 'vitest'
import * as z from 'zod'
import { blankShot, Failure, REASONS, reason } from '#shared'
import { generateText } from '../ai/aiService'
import { generateJsonObject, locateJsonText } from './generateJsonObject'
import { SceneAnswer } from './scriptSchema'

test.each([
	['fence', 'Here it is:\n```json\n{"a": 1}\n```', '{"a": 1}'],
	['trim', ' {"a": 1}\n', '{"a": 1}'],
	['balanced', '{"a": 1}', '{"a": 1}'],
	['balanced', 'Well: {"a": "} \\" {", "b": {}} as you see }', '{"a": "} \\" {", "b": {}}'],
	['balanced', '```JSON\n{"a": 1}\n```', '{"a": 1}'],
	['raw', '{"a": "cut off', '{"a": "cut off'],
	['raw', 'I cannot help with that.', 'I cannot help with that.'],
	// The model has written spaces until its limit.
	['raw', `\`\`\`json\n{${' '.repeat(5000)}`, `\`\`\`json\n{${' '.repeat(5000)}`],
])('by way of %s: %s', (via, answer, json) => {
	expect(locateJsonText(answer)).toEqual({ via, json })
})

vi.mock('../ai/aiService')

test.each([
	['the answer', async () => ({ text: '{"a": "cut', model: 'm', stopReason: 'length' }), REASONS.answerCutOff],
	['the question', () => Promise.reject(new Failure(reason('textTooLong', { provider: 'Own' }))), 'shorten the text'],
])('where %s is too long for the model, less can be asked for', async (_, answer, error) => {
	vi.mocked(generateText).mockImplementation(answer)
	const result = await generateJsonObject({ prompt: 'A', schema: z.object({ a: z.string() }) })
	expect(result).toMatchObject({ success: false, isCutOff: true, error: expect.stringContaining(error) })
})

test('a model that has written nothing up to its limit is not asked for less, because it would write nothing again', async () => {
	vi.mocked(generateText).mockRejectedValue(new Failure(reason('answerCutOff')))
	await expect(generateJsonObject({ prompt: 'A', schema: z.object({}) })).rejects.toThrow(REASONS.answerCutOff)
})

test('a slip of the model costs no scene, but an answer without its substance is none', () => {
	const scene = { heading: 'INT. A', summary: 'They meet.' }
	const shot = { desc: 'A', durationSec: 12, shotType: 'medium', dialogue: [{ text: 1 }], mood: 'dark' }
	expect(SceneAnswer.parse({ ...scene, timeOfDay: 'Night', shots: [shot] })).toEqual({
		...scene,
		...{ timeOfDay: 'UNKNOWN', characters: [], location: '', beats: [] },
		shots: [
			{
				...blankShot(),
				...{ desc: 'A', durationSec: 5, shotType: 'ms', movement: 'static', lens: null },
				...{ characters: [], dialogue: [], narration: [], props: [] },
			},
		],
	})
	for (const wrong of [{ heading: 'A' }, { ...scene, beats: [{ kind: '对白', text: '' }] }, { ...scene, shots: [{}] }])
		expect(SceneAnswer.safeParse(wrong).success).toBe(false)
})
