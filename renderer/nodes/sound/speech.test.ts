import { expect, test } from 'vitest'
import { showsSpeech } from './speech'

const spoken = { audioUrl: 'a.mp3', prompt: 'Hello', model: 'speech-2.8-hd' }

test.each([
	[true, 'what it has spoken', spoken],
	[false, 'a song', { audioUrl: 'a.mp3', prompt: '' }],
	[false, 'a song whose speech was undone', { audioUrl: 'a.mp3', prompt: 'Hello' }],
	[false, 'an own sound in place of its speech', { ...spoken, audioName: 'mine.mp3' }],
])('%s: a node shows speech when it holds %s', (expected, _what, data) => {
	expect(showsSpeech({ data })).toBe(expected)
})
