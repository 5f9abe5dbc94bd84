import * as z from 'zod'
import type { CheckRow, OrderSummary, PlannedOp, ReasonName } from '#shared'
import type { ChainDraft } from '../../jobs/chains/pendingChains'
import type { EnqueueRequest } from '../../jobs/createJobEngine'
import type { TaskContext } from './contract/taskDoc'
import { complaintAbout, jsonSchemaOf, withoutNulls } from './schemas'

/** A tool that agents call. Its descriptions are all that they read of our rules. */
export interface AgentTool {
	name: string
	/** At most 4,096 characters: some agents cut what is longer. */
	description: string
	inputSchema: ObjectSchema
	/** For tools whose answers programs read. */
	outputSchema?: ObjectSchema
	/** What people are asked before it is called; nothing when it only reads, or asks by itself. */
	question?: ToolQuestion
	/** Refuses what doesn't fit the schema. */
	run(input: ToolInput, context: ToolContext): Promise<ToolResult>
}

/** They have no gaps. */
export type ToolQuestion = Extract<ReasonName, `asksTo${string}`>

interface ToolDefinition<Shape extends z.ZodRawShape> extends Omit<AgentTool, 'inputSchema' | 'run'> {
	/** What agents may give; nothing else. */
	input: Shape
	run(input: z.output<z.ZodObject<Shape>>, context: ToolContext): Promise<ToolResult>
}

/** What agents read, what is checked and what they are told when it doesn't fit, all of one schema. */
export function defineTool<Shape extends z.ZodRawShape>({ input, run, ...told }: ToolDefinition<Shape>): AgentTool {
	const schema = z.strictObject(input)
	return {
		...told,
		inputSchema: jsonSchemaOf(schema, 'output'),
		run: async (given, context) => {
			const read = schema.safeParse(withoutNulls(given))
			return read.success ? run(read.data as z.output<z.ZodObject<Shape>>, context) : fail(complaintAbout(read.error))
		},
	}
}

export type ToolInput = Record<string, unknown>

/** A JSON schema. */
export interface ObjectSchema {
	type: 'object'
	description?: string
	properties: Record<string, object>
	required?: string[]
	additionalProperties?: boolean
}

export interface ToolResult {
	ok: boolean
	/** Some failures have one too. */
	result?: Record<string, unknown>
	error?: string
	/** For the agent to look at. */
	images?: { mimeType: string; dataBase64: string }[]
	/** Of what the tool has made. */
	checks?: CheckRow[]
	/** The nodes that may have been meant. */
	candidates?: string[]
}

/** What a tool knows of who calls it. */
export interface ToolContext {
	/** Aborted when nobody waits for the answer any more. */
	signal: AbortSignal
	/** Whose board the tools read, and change by plans; the open canvas for agents outside the app. */
	canvasId: string
	/** Nothing for agents outside the app. */
	sessionId?: string
	/** The task and its conditions, which agents outside the app don't have. */
	task?: TaskContext
	/** Asks the person before a text is written; throws when it may not be. Nobody can be asked for agents outside the app. */
	askLeave?(order: OrderSummary, summary: string): Promise<void>
	/**
	 * Holds changes for the person's consent and gives the plan's id. What they generate is asked about first, and begins
	 * as a whole; throws when it may not.
	 */
	propose(proposal: Proposal): Promise<string>
	/** For what goes on after the answer: the agent is needed until then. */
	goesOn?(work: Promise<unknown>): void
	/** Tells the agent later that something failed which it didn't wait for. */
	tellFailure?(failure: LateFailure): void
}

export interface LateFailure {
	nodeId?: string
	label: string
	type: 'text' | 'proposal'
	error: string
}

export interface Proposal {
	ops: PlannedOp[]
	summary: string
	/** The new nodes by the names that the agent gave them. */
	tempIds?: Record<string, string>
	/** Generations that begin at once. Their ids are made beforehand, so that the ops can name them. */
	orders?: GenerationOrder[]
	/** Generations that wait for others, and for the person's consent. */
	chains?: ChainDraft[]
}

export type GenerationOrder = Required<Pick<EnqueueRequest, 'jobId' | 'type' | 'input' | 'nodeId'>>
export type OrderedJob = Omit<GenerationOrder, 'input'>

export const succeed = (result: Record<string, unknown>): ToolResult => ({ ok: true, result })
export const fail = (error: string, more: Partial<ToolResult> = {}): ToolResult => ({ ok: false, error, ...more })
