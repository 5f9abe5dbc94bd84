/*
 * Turns an idea into a template to fill in: a headline, a line on how daring the directions should
 * be, numbered blocks with placeholders, and a closing recommendation. The count and focus also go
 * into `ctx`.
 */
import { clamp } from '../clamp'
import { valuesOf } from '../keywords'
import { defineSkill } from '../skill'

const BRAINSTORM_FOCUS_LINES = {
	'more-grounded': 'Each direction should be the safest, most shippable interpretation.',
	'more-imaginative': 'Each direction should push at least one boundary; favor surprise over safety.',
	mixed: 'Mix: one safe, one surprising, one contrarian.',
}

const directionLines = (number: number): string =>
	[`Direction ${number}: [one-sentence pitch]`, 'Tradeoffs: [2 bullets]', 'When to pick: [one line]'].join('\n')

export const brainstorming = defineSkill({
	id: 'brainstorming',
	name: 'Brainstorming',
	description: 'Expand a one-line idea into 3 alternative directions with tradeoffs.',
	modality: 'text',
	attribution: 'After the habit of design studios to show alternatives, each with its price, before one is chosen.',
	optionsFields: {
		count: { kind: 'number', min: 1, max: 10, default: 3, description: 'Number of directions to produce.' },
		focus: {
			kind: 'enum',
			values: valuesOf(BRAINSTORM_FOCUS_LINES),
			default: 'mixed',
			description: 'How grounded the directions should be.',
		},
	},
	build:
		({ count: asked = 3, focus = 'mixed' }) =>
		({ prompt, ctx }) => {
			// The option field admits 1 to 10, but the template keeps to 2 to 5, so 1 becomes 2
			// and 10 becomes 5.
			const count = clamp(asked, 2, 5)
			// Indexes start at 0 and headings at 1, so a count of 3 gives Direction 1, 2 and 3.
			const directions = Array.from({ length: Math.floor(count) }, (_, index) => directionLines(index + 1))
			const lines = [
				`Brainstorm ${count} directions for: ${prompt}`,
				BRAINSTORM_FOCUS_LINES[focus],
				'',
				directions.join('\n\n'),
				'Recommendation: [which direction to lead with and why]',
			]
			return { prompt: lines.join('\n'), ctx: { ...ctx, brainstormCount: count, brainstormFocus: focus } }
		},
})
