import { expect, test } from 'vitest'
import { writeJobPrompt } from './writeJobPrompt'

const outfits = (options = {}) => ({
	durationSec: 12,
	skills: ['outfit-transition', 'motion'],
	skillOptions: { 'outfit-transition': options },
})

test.each<[type: string, input: object, sent: string | RegExp]>([
	['audio_gen', { skills: ['audio-prompt', 'lighting'] }, 'Rain on a lamp'],
	['video_gen', { skills: ['video-caption'] }, 'Rain on a lamp'],
	['video_gen', { skills: ['video-caption', 'lighting'] }, /^Lighting: .+\n\nSubject: Rain on a lamp$/s],
	['music_gen', { skills: ['audio-prompt'] }, /^Rain on a lamp\n\nSound design: a scored piece/],
	['video_gen', outfits(), /- Timeline \(12s, /],
	['video_gen', outfits({ durationSec: 5 }), /- Timeline \(5s, /],
	// The skill's schedule for beats is only meant for films of six seconds.
	['video_gen', outfits(), /^(?!.*Sample beat schedule)/s],
])('%s with %j asks for what was written, and what suits it', async (type, input, sent) => {
	const { prompt } = await writeJobPrompt(type, { prompt: 'Rain on a lamp', ...input })
	expect(prompt).toEqual(typeof sent === 'string' ? sent : expect.stringMatching(sent))
})
