import { expect, test } from 'vitest'
import { blankShot } from '#shared'
import { locateJsonText } from './generateJsonObject'
import { SceneAnswer } from './scriptSchema'

test.each([
	['fence', 'Here it is:\n```json\n{"a": 1}\n```', '{"a": 1}'],
	['trim', ' {"a": 1}\n', '{"a": 1}'],
	['balanced', '{"a": 1}', '{"a": 1}'],
	['balanced', 'Well: {"a": "} \\" {", "b": {}} as you see }', '{"a": "} \\" {", "b": {}}'],
	['balanced', '```JSON\n{"a": 1}\n```', '{"a": 1}'],
	['raw', '{"a": "cut off', '{"a": "cut off'],
	['raw', 'I cannot help with that.', 'I cannot help with that.'],
])('by way of %s: %s', (via, answer, json) => {
	expect(locateJsonText(answer)).toEqual({ via, json })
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
