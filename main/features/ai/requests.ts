/*
 * Describes with zod what a request for a shot list or for text may contain. Each exported schema
 * shares its name with the type derived from it, so the check and the type can't drift apart. The
 * smaller schemas are the parts of a chat: messages, the tool calls in them, and the tools on
 * offer.
 */
import * as z from 'zod'
import { SKILL_REQUEST_FIELDS } from '#skills'

const NonEmpty = z.string().min(1)

export const GraphGeneration = z.object({
	/** The brief that is broken down into shots. */
	prompt: NonEmpty,
	providerId: NonEmpty.optional(),
	model: z.string().optional(),
})
export type GraphGeneration = z.output<typeof GraphGeneration>

const ToolCall = z.object({
	id: z.string(),
	name: z.string(),
	// Some models leave `args` out, and the next request repeats their call as it was.
	args: z.unknown().default({}),
	thoughtSignature: z.string().optional(),
	reasoningContent: z.string().optional(),
})

const ChatMessage = z.object({
	role: z.enum(['system', 'user', 'assistant', 'tool']),
	content: z.string(),
	toolCalls: z.array(ToolCall).optional(),
	toolCallId: z.string().optional(),
	name: z.string().optional(),
	isError: z.boolean().optional(),
})

const Tool = z.object({
	name: z.string(),
	description: z.string().optional(),
	parameters: z.record(z.string(), z.unknown()),
})

/**
 * An empty `prompt` together with an empty `messages` list is refused, as both count as absent.
 */
export const TextGeneration = z
	.object({
		providerId: NonEmpty.optional(),
		model: z.string().optional(),
		prompt: z.string().optional(),
		system: z.string().optional(),
		messages: z.array(ChatMessage).optional(),
		tools: z.array(Tool).optional(),
		toolChoice: z.union([z.enum(['auto', 'none']), z.object({ name: z.string() })]).optional(),
		temperature: z.number().min(0).max(2).optional(),
		maxOutputTokens: z.int().min(1).max(200_000).optional(),
		reasoning: z.enum(['off', 'on']).optional(),
		...SKILL_REQUEST_FIELDS,
	})
	.refine(({ prompt, messages }) => prompt || messages?.length, 'either prompt or messages is required')
/**
 * The type after parsing, when defaults such as a tool call's `args` are filled in.
 */
export type TextGeneration = z.output<typeof TextGeneration>
