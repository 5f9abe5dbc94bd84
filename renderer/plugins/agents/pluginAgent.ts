/*
 * Turns a plugin's agent into what the text model gets: the tools it may call and the system
 * prompt. The agent loop builds both once at the start of a run, then checks the args of calls
 * against the `parameters` in the same tool list. It handles `apply_ops` itself and passes other
 * names to the host's `executeTool`.
 */
import { CANVAS_OPS_JSON_SCHEMA, LAYOUT_KINDS } from '#shared'
import type { Schema } from './checkSchemaSubset'

/** An agent that a plugin defines: a text model with its own system prompt and tools. */
export interface PluginAgent {
	id: string
	name: string
	systemPrompt?: string
	tools?: PluginAgentTool[]
}

export interface PluginAgentTool {
	name: string
	description?: string
	parameters?: Schema
	/** A tool without a handler isn't offered to the model. */
	handler?(args: unknown): unknown
}

export interface OfferedTool {
	name: string
	description?: string
	parameters: Schema
}

export const APPLY_OPS_TOOL = {
	name: 'apply_ops',
	description:
		'Plans changes of the canvas: one ordered batch of operations, which is checked as a whole. If it fails, the answer ' +
		'tells why: correct it and call again. New nodes take temporary ids, by which later operations of the same batch ' +
		'name them. A batch that passes ends your work, so put every change into it. Nodes are placed, not generated.',
	parameters: {
		type: 'object',
		properties: {
			ops: { ...CANVAS_OPS_JSON_SCHEMA, description: 'Ordered CanvasOp batch.' },
			summary: { type: 'string', description: 'What the changes do, in one line.' },
		},
		required: ['ops'],
	},
} satisfies OfferedTool

/**
 * The order counts: the loop takes the first tool with a matching name, so `apply_ops` is checked
 * against the schema above even if a plugin's tool has that name too.
 */
export const toolsFor = ({ tools = [] }: PluginAgent): OfferedTool[] => [
	APPLY_OPS_TOOL,
	...tools
		.filter(({ handler }) => handler)
		.map(({ name, description, parameters = { type: 'object' } }) => ({ name, description, parameters })),
]

const OP_GRAMMAR = `The canvas changes only by a call of apply_ops with a batch of CanvasOps:
add_node {tempId, node {type, label, x?, y?}}, update_node {id, patch}, delete_node {id}, move_node {id, x, y},
add_edge {sourceId, targetId}, delete_edge {id},
layout {kind}, the kind being one of ${LAYOUT_KINDS.join(', ')}.`

/**
 * An empty `canvasContext` drops its heading as well. The last sentence of the prompt fits the
 * loop, which ends at an answer without a JSON object and returns that text as the summary.
 */
export const buildAgentSystemPrompt = ({ name, systemPrompt = '' }: PluginAgent, canvasContext?: string): string =>
	[
		`You are the agent "${name}".`,
		systemPrompt,
		canvasContext ? `\nThe canvas now, by ids only:\n${canvasContext}\n` : '',
		OP_GRAMMAR,
		'When you are done and the canvas needs no change, answer with a short summary in plain text.',
	].join('\n')
