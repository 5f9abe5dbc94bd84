/*
 * Holds, for each built-in node type except `group`, which edges may leave and enter it. `rule`
 * starts from a node that allows everything and lets `limits` narrow that, and `connectionRuleOf`
 * finds the rule for a type at run time. A rule speaks only for its own end, so an edge has to
 * satisfy the output side of its source's rule and the input side of its target's.
 */
import type { BuiltinType } from '#shared'
import { storedLocaleText } from '../../core/locale'

export interface ConnectionRule {
	allowInput: boolean
	allowOutput: boolean
	/** Absent: no limit. */
	maxInputs?: number
	maxOutputs?: number
	/** Types of the node at the other end; absent: any. */
	allowedInputTypes?: readonly string[]
	allowedOutputTypes?: readonly string[]
	description: string
}

export const FLOW_INPUT_TYPES = ['start', 'process', 'decision', 'database', 'ai', 'note', 'custom'] as const
export const FLOW_OUTPUT_TYPES = ['process', 'decision', 'database', 'ai', 'end', 'note', 'custom'] as const

// Groups, frames and the types of plugins have no rule of their own.
type RuledType = Exclude<BuiltinType, 'group'>

const rule = (type: RuledType, limits: Partial<ConnectionRule> = {}): ConnectionRule => ({
	allowInput: true,
	allowOutput: true,
	...limits,
	// A getter, so the text is looked up at each read and not once when the module loads.
	// Spreading a rule into a new object would fix the text of that moment.
	get description() {
		return storedLocaleText(`node.connectionRule.${type}`)
	},
})

const flow = { allowedInputTypes: FLOW_INPUT_TYPES, allowedOutputTypes: FLOW_OUTPUT_TYPES }

export const CONNECTION_RULES: Readonly<Record<RuledType, ConnectionRule>> = {
	start: rule('start', { allowInput: false, maxInputs: 0, allowedOutputTypes: FLOW_OUTPUT_TYPES }),
	end: rule('end', { allowOutput: false, maxOutputs: 0, allowedInputTypes: FLOW_INPUT_TYPES }),
	process: rule('process', flow),
	decision: rule('decision', flow),
	database: rule('database', {
		allowedInputTypes: ['start', 'process', 'decision', 'ai', 'custom'],
		allowedOutputTypes: ['process', 'decision', 'ai', 'end', 'custom'],
	}),
	ai: rule('ai', flow),
	note: rule('note', flow),
	custom: rule('custom'),
	prompt: rule('prompt'),
	image: rule('image'),
	video: rule('video'),
	audio: rule('audio'),
	video_composite: rule('video_composite'),
	script: rule('script'),
	asset_library: rule('asset_library'),
	ngrid_image: rule('ngrid_image'),
	model3d: rule('model3d'),
	style: rule('style'),
	gen_music: rule('gen_music'),
	publish: rule('publish'),
	uploadAsset: rule('uploadAsset'),
}

/**
 * An own key is required: with `in`, a type named `toString` would pass.
 */
const isRuled = (type: string): type is RuledType => Object.hasOwn(CONNECTION_RULES, type)

/**
 * Types without a rule, such as `group`, count as `custom`, which sets no limits.
 */
export const connectionRuleOf = (type: string): ConnectionRule => CONNECTION_RULES[isRuled(type) ? type : 'custom']
