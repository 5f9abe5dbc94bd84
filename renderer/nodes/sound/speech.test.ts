/*
 * Checks when a node counts as showing speech, and which text, voice and speed are told for it.
 * Nodes are plain objects with `data`, the one part of a node that these functions take.
 */
import { expect, test } from 'vitest'
import { showsSpeech, spokenIn, spokenOf } from './speech'

const spoken = { audioUrl: 'a.mp3', prompt: 'Hello', model: 'speech-2.8-hd' }

test.each([
	[true, 'what it has spoken', spoken],
	[true, 'what another node has spoken', { audioUrl: 'a.mp3', spoken: spokenIn({ prompt: 'Hello' }) }],
	[false, 'a song', { audioUrl: 'a.mp3', prompt: '' }],
	[false, 'a song whose speech was undone', { audioUrl: 'a.mp3', prompt: 'Hello' }],
	[false, 'an own sound in place of its speech', { ...spoken, audioName: 'mine.mp3' }],
])('%s: a node shows speech when it holds %s', (expected, _what, data) => {
	expect(showsSpeech({ data })).toBe(expected)
})

test('what was spoken keeps its words, voice and speed, whatever is chosen by then', () => {
	const chosen = { ...spoken, voice: 'narrator', speed: '1.5x' }
	const result = spokenIn({ prompt: 'Good evening', voice: 'female-shaonv', speed: 1 })
	const told = (data: object) => {
		const { text, voice, speed } = spokenOf({ data })
		return [text, voice.label, speed]
	}
	// The speed 1 was stored as "1.0x", since whole factors get one decimal. The voice is found
	// from the job's value and told by its label.
	expect(told({ ...chosen, spoken: result })).toEqual(['Good evening', 'female-soft', '1.0x'])
	// Without `spoken`, the node's prompt and present choices are told instead.
	expect(told(chosen)).toEqual(['Hello', 'narrator', '1.5x'])
})
