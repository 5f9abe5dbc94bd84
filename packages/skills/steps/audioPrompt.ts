/*
 * Adds two lines after a prompt, one on how the sound unfolds and one on how it is mixed, both
 * taken from a table of four kinds of sound. The kind comes from the option if one is set,
 * otherwise from the modality or from keywords in the prompt, and it is passed on in
 * `ctx.audioCategory`. The table's keys double as option values, so renaming a key changes what
 * callers may ask for.
 */
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

const AUDIO_CATEGORIES = {
	sfx: {
		envelope: 'a single short impact: attack within 50ms, decay within 1s, no sustain',
		finish: 'dry, isolated, no reverb tail, mono-compatible',
		keywords: words('sfx|sound effect|impact|whoosh|click|thud|swish|chime', '音效|撞击声|敲击声|呼啸声|提示音|铃声'),
	},
	ambience: {
		envelope: 'a sustained environmental sound, location-led, no clear musical pulse',
		finish: 'spatial, layered foreground + background, natural decay',
		keywords: words(
			'ambience|ambient|environment|atmosphere|field recording|room tone',
			'环境[音声]|氛围|实地录音|底噪',
		),
	},
	music: {
		envelope: 'a scored piece with tempo, key, and arrangement',
		finish: 'mixed, mastered for playback, no clipping',
		keywords: words(
			'music|song|track|score|beat|tempo|composition|arrangement',
			'音乐|歌|配乐|伴奏|节拍|节奏|旋律|编曲|乐曲',
		),
	},
	speech: {
		envelope: 'a voice reading or performing, character + pace + emotion',
		finish: 'clean recording, no background noise, intelligible at moderate volume',
		keywords: words('speech|voice|narration|spoken|vo|say|tell|read', '人声|语音|旁白|独白|对白|朗读|配音|解说'),
	},
}

export const audioPrompt = defineSkill({
	id: 'audio-prompt',
	name: 'Audio Prompt',
	description: 'Append sound-design vocabulary for sfx / ambience / music / speech.',
	modality: 'music',
	optionsFields: {
		category: {
			kind: 'enum',
			values: valuesOf(AUDIO_CATEGORIES),
			description: 'Kind of sound the prompt describes.',
		},
	},
	build:
		({ category: chosen }) =>
		({ prompt, ctx, modality }) => {
			// A song's prompt isn't searched for keywords, because the song may be about a voice or an impact.
			const told = modality === 'music' ? 'music' : firstKeywordMatch(prompt, AUDIO_CATEGORIES)
			// An explicit option wins even over the music modality: `speech` chosen there stays
			// `speech`. The fallback `sfx` is reached only outside that modality, when no keyword
			// is found.
			const category = chosen ?? told ?? 'sfx'
			const { envelope, finish } = AUDIO_CATEGORIES[category]
			return {
				prompt: [prompt, '', `Sound design: ${envelope}.`, `Mix: ${finish}.`].join('\n'),
				ctx: { ...ctx, audioCategory: category },
			}
		},
})
