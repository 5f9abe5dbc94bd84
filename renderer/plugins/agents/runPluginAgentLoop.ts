import { errorText, Failure, isCutOff, type PlannedOp, type PlanOpsResult, reason } from '#shared'
import type { ipcClient } from '../../core/ipcClient'
import { checkSchemaSubset } from './checkSchemaSubset'
import { parseAgentReply } from './parseAgentReply'
import { APPLY_OPS_TOOL, buildAgentSystemPrompt, type PluginAgent, toolsFor } from './pluginAgent'

type Ask = typeof ipcClient.ai.generateText.invoke
type AgentMessage = NonNullable<Parameters<Ask>[0]['messages']>[number]
type ToolCall = NonNullable<AgentMessage['toolCalls']>[number]
type Answer = Pick<AgentMessage, 'content' | 'isError'>

export interface AgentLoopHost {
	generateText(
		request: Parameters<Ask>[0],
	): Promise<Pick<Awaited<ReturnType<Ask>>, 'text' | 'toolCalls' | 'stopReason'>>
	validateOps(ops: unknown[]): Promise<PlanOpsResult>
	executeTool(name: string, args: unknown): Promise<string>
}

export interface AgentInvokeOptions {
	maxIterations?: number
	/** A description of the canvas for the model, such as `canvas.getContextSummary()` returns. */
	canvasContext?: string
	providerId?: string
	model?: string
}

export interface AgentLoopResult {
	/** The checked changes. The caller applies them. */
	ops: PlannedOp[]
	summary: string
	iterations: number
	toolCalls: number
}

/**
 * Asks the text model until its changes of the canvas pass the check, or it answers in plain text. Throws if neither
 * happens within `maxIterations` answers.
 */
export async function runPluginAgentLoop(
	agent: PluginAgent,
	input: string,
	host: AgentLoopHost,
	{ maxIterations = 5, canvasContext, providerId, model }: AgentInvokeOptions = {},
): Promise<AgentLoopResult> {
	const tools = toolsFor(agent)
	const request = {
		system: buildAgentSystemPrompt(agent, canvasContext),
		tools,
		...(providerId && { providerId }),
		...(model && { model }),
	}
	const messages: AgentMessage[] = [{ role: 'user', content: input }]
	const planned: PlannedOp[] = []
	let summary = 'agent ops'
	let toolCalls = 0

	async function applyOps(args: unknown): Promise<Answer & { hasPassed: boolean }> {
		const { ops = [], summary: said } = Object(args)
		const plan = await host.validateOps(ops)
		if (!plan.ok) return { ...failure({ errors: plan.errors }), hasPassed: false }
		planned.push(...plan.ops)
		if (typeof said === 'string' && said) summary = said
		return { content: JSON.stringify({ ok: true, applied: plan.ops.length }), hasPassed: true }
	}

	/** Runs the calls one after the other, in the model's order. */
	async function run(calls: readonly Pick<ToolCall, 'name' | 'args'>[]) {
		const answers: Answer[] = []
		let hasPlan = false
		for (const { name, args } of calls) {
			toolCalls++
			const tool = tools.find((offered) => offered.name === name)
			const checked = tool && checkSchemaSubset(args, tool.parameters)
			if (checked?.ok === false) {
				answers.push(failure({ error: `args failed schema: ${checked.error}` }))
			} else if (name === APPLY_OPS_TOOL.name) {
				const { hasPassed, ...answer } = await applyOps(args)
				answers.push(answer)
				hasPlan ||= hasPassed
			} else {
				answers.push(
					await host.executeTool(name, args).then(
						(content) => ({ content }),
						(error) => ({ content: errorText(error), isError: true }),
					),
				)
			}
		}
		return { answers, hasPlan }
	}

	const most = Math.max(1, maxIterations)
	for (let iterations = 1; iterations <= most; iterations++) {
		const { text, toolCalls: calls = [], stopReason } = await host.generateText({ ...request, messages })
		// An answer that was cut off may lack a part of the planned changes. Asking again would cost more.
		if (isCutOff(stopReason)) throw new Failure(reason('agentCutOff'))
		const result = () => ({ ops: planned, summary, iterations, toolCalls })
		if (calls.length > 0) {
			const { answers, hasPlan } = await run(calls)
			if (hasPlan) return result()
			messages.push({ role: 'assistant', content: text, toolCalls: calls })
			messages.push(
				...answers.map((answer, index) => {
					const { id, name } = calls[index]!
					return { role: 'tool' as const, toolCallId: id, name, ...answer }
				}),
			)
			continue
		}

		const reply = parseAgentReply(text)
		if (!reply) return { ...result(), summary: text }
		messages.push({ role: 'assistant', content: text })
		if (reply.kind === 'ops') {
			const plan = await host.validateOps(reply.ops)
			if (plan.ok) return { ...result(), ops: [...planned, ...plan.ops], summary: reply.summary ?? summary }
			const errors = JSON.stringify(plan.errors)
			messages.push({ role: 'user', content: `Validation errors: ${errors}. Fix and call apply_ops again.` })
		} else {
			const { answers, hasPlan } = await run(reply.toolCalls)
			if (hasPlan) return result()
			// The calls came as text, so the results do too. Vendors may refuse a `tool` message without a real tool call.
			const found = answers.map(({ content }, index) => `${reply.toolCalls[index]!.name}: ${content}`)
			messages.push({ role: 'user', content: found.join('\n') || 'No tool was called.' })
		}
	}
	throw new Error(`agent loop exhausted after ${most} iterations`)
}

const failure = (details: object): Answer => ({ content: JSON.stringify({ ok: false, ...details }), isError: true })
