import * as z from 'zod'
import type { CheckRow, OrderSummary, PlannedOp, ReasonName } from '#shared'
import type { ChainDraft } from '../../jobs/chains/pendingChains'
import type { EnqueueRequest } from '../../jobs/createJobEngine'
import type { TaskContext } from './contract/taskDoc'
import { complaintAbout, jsonSchemaOf, withoutNulls } from './schemas'

/** A tool that agents call. Its descriptions have to tell them all that they need to know about it. */
export interface AgentTool {
	name: string
	/** At most 4,096 characters, because some agents cut longer ones. */
	description: string
	inputSchema: ObjectSchema
	/** Describes the result for clients that also take it as structured data. */
	outputSchema?: ObjectSchema
	/** What the user is asked if the agent wants permission for a call; `undefined` if the tool needs none. */
	question?: ToolQuestion
	/** Fails if the input doesn't fit the schema. */
	run(input: ToolInput, context: ToolContext): Promise<ToolResult>
}

/** The names of the texts that ask the user something. These texts have no gaps for values. */
export type ToolQuestion = Extract<ReasonName, `asksTo${string}`>

interface ToolDefinition<Shape extends z.ZodRawShape> extends Omit<AgentTool, 'inputSchema' | 'run'> {
	/** The arguments that agents may give. Any other argument is refused. */
	input: Shape
	run(input: z.output<z.ZodObject<Shape>>, context: ToolContext): Promise<ToolResult>
}

/**
 * Makes a tool from the schema of its input. Agents read this schema, and the tool checks its input and words its
 * errors by it.
 */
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
	/** Some failures have a result too. */
	result?: Record<string, unknown>
	error?: string
	/** Pictures that the agent is shown with the result. */
	images?: { mimeType: string; dataBase64: string }[]
	/** How the tool's new file compares with what the agent has expected of it. */
	checks?: CheckRow[]
	/** The labels of the nodes that the agent may have meant. */
	candidates?: string[]
}

/** What a tool knows about the agent that calls it, and what it can do for that agent. */
export interface ToolContext {
	/** Aborted when the call is cancelled, for example because the user interrupts the agent. */
	signal: AbortSignal
	/** The canvas that the tools read and propose plans for. For agents outside the app it is the open one. */
	canvasId: string
	/** `undefined` for agents outside the app. */
	sessionId?: string
	/** The task and its conditions, which agents outside the app don't have. */
	task?: TaskContext
	/**
	 * Asks the user, if needed, before a text is written, and throws if they refuse. Missing for agents outside the app,
	 * whose texts are written without a question.
	 */
	askLeave?(order: OrderSummary, summary: string): Promise<void>
	/**
	 * Proposes changes to the user and returns the plan's id. If generations begin at once, the user is asked first,
	 * unless auto-approve allows them. Throws if the user refuses, or if one of the generations can't be ordered.
	 */
	propose(proposal: Proposal): Promise<string>
	/** Reports work that goes on after the tool's answer, so that the agent doesn't count as idle meanwhile. */
	goesOn?(work: Promise<unknown>): void
	/** Tells the agent that work has failed after the tool's answer. */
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
	/** The ids of the new nodes, by the temporary ids that the agent gave them. */
	tempIds?: Record<string, string>
	/** Generations that needn't wait for other jobs. Their ids are made beforehand, so that the ops can name them. */
	orders?: GenerationOrder[]
	/** Generations that begin later: once the plan is applied, and the jobs that they wait for have ended. */
	chains?: ChainDraft[]
}

export type GenerationOrder = Required<Pick<EnqueueRequest, 'jobId' | 'type' | 'input' | 'nodeId'>>
export type OrderedJob = Omit<GenerationOrder, 'input'>

export const succeed = (result: Record<string, unknown>): ToolResult => ({ ok: true, result })
export const fail = (error: string, more: Partial<ToolResult> = {}): ToolResult => ({ ok: false, error, ...more })
