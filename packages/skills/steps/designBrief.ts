/*
 * Builds the outline of a brief around a prompt, with a placeholder under each heading; the depth
 * option picks the list of headings, and their order there is their order in the text.
 */
import { valuesOf } from '../keywords'
import { defineSkill } from '../skill'

const BRIEF_SECTIONS = {
	short: ['Goal', 'Audience', 'Tone'],
	standard: ['Goal', 'Audience', 'Tone', 'Constraints', 'Success criteria'],
	thorough: [
		'Goal',
		'Background',
		'Audience',
		'Tone',
		'Constraints',
		'Out of scope',
		'Success criteria',
		'Open questions',
	],
}

export const designBrief = defineSkill({
	id: 'design-brief',
	name: 'Design Brief',
	description: 'Structure a free-form ask into scene / audience / tone / constraints.',
	modality: 'text',
	attribution: 'After the briefs that agencies agree on with their clients.',
	optionsFields: {
		depth: {
			kind: 'enum',
			values: valuesOf(BRIEF_SECTIONS),
			description: 'How much detail the brief should carry.',
		},
	},
	build:
		({ depth = 'standard' }) =>
		({ prompt, ctx }) => {
			// `short` has three headings, so with the title line the prompt becomes four blocks,
			// parted by blank lines. Without an option the five headings of `standard` are used.
			const sections = BRIEF_SECTIONS[depth].map((heading) => `## ${heading}\n[one paragraph]`)
			return {
				prompt: [`Design brief for: ${prompt}`, ...sections].join('\n\n'),
				ctx: { ...ctx, designBriefDepth: depth },
			}
		},
})
