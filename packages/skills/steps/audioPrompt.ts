import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

const AUDIO_CATEGORIES = {
	sfx: {
		envelope: 'a single short impact: attack within 50ms, decay within 1s, no sustain',
		finish: 'dry, isolated, no reverb tail, mono-compatible',
		keywords: words('sfx|sound effect|impact|whoosh|click|thud|swish|chime'),
	},
	ambience: {
		envelope: 'a sustained environmental sound, location-led, no clear musical pulse',
		finish: 'spatial, layered foreground + background, natural decay',
		keywords: words('ambience|ambient|environment|atmosphere|field recording|room tone'),
	},
	music: {
		envelope: 'a scored piece with tempo, key, and arrangement',
		finish: 'mixed, mastered for playback, no clipping',
		keywords: words('music|song|track|score|beat|tempo|composition|arrangement'),
	},
	speech: {
		envelope: 'a voice reading or performing, character + pace + emotion',
		finish: 'clean recording, no background noise, intelligible at moderate volume',
		keywords: words('speech|voice|narration|spoken|vo|say|tell|read'),
	},
}

export const audioPrompt = defineSkill({
	id: 'audio-prompt',
	name: 'Audio Prompt',
	description: 'Append sound-design vocabulary for sfx / ambience / music / speech.',
	modality: 'audio',
	optionsFields: {
		category: {
			kind: 'enum',
			values: valuesOf(AUDIO_CATEGORIES),
			description: 'Kind of sound the prompt describes.',
		},
	},
	build:
		({ category: chosen }) =>
		({ prompt, ctx }) => {
			const category = chosen ?? firstKeywordMatch(prompt, AUDIO_CATEGORIES) ?? 'sfx'
			const { envelope, finish } = AUDIO_CATEGORIES[category]
			return {
				prompt: [prompt, '', `Sound design: ${envelope}.`, `Mix: ${finish}.`].join('\n'),
				ctx: { ...ctx, audioCategory: category },
			}
		},
})
