/*
 * Offers the coding agents to the app's pages as IPC procedures. Most of them check their input
 * against a zod schema and then hand the work to `agentManager`, the settings, the chats or the
 * plans. Conversations are addressed by `canvasId` and `entryId`, running agents by `sessionId`.
 * News travels the other way: agent events through `subscribe`, changes of the tool list and of
 * the settings through broadcasts.
 */
import * as z from 'zod'
import { reason } from '#shared'
import { dialogs } from '../../core/desktop'
import { IpcError, wrapped } from '../../core/errors'
import { invokeProcedure, subscriptionProcedure, validatedProcedure } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'
import { agentEvents } from './agentEvents'
import { agentManager } from './agentManager'
import { AgentSettingsInput, readAgentSettings, saveAgentSettings } from './agentSettings'
import { readChat } from './chatFile'
import { listCliSkills } from './cliSkills'
import { detectClis, onCliListUpdated } from './detectClis'
import { rejectPlan, takePlan } from './plans/canvasPlans'
import { listSessionEntries, patchSessionEntry } from './sessionIndex'
import { setCanvasSelection } from './tools/reading/canvasSelection'

const text = z.string()
const id = text.min(1)
const title = text.min(1).max(120)
const ofCanvas = z.object({ canvasId: id })
const ofEntry = z.object({ canvasId: id, entryId: id })

/**
 * The limit on `data` counts Base64 characters, four for every three bytes, so 20,000,000 of them
 * carry a file of about 15 MB.
 */
const PromptAttachment = z.object({
	name: text.min(1).max(255),
	mimeType: text.min(1).max(200),
	/** Base64 */
	data: text.min(1).max(20_000_000),
})

const succeeded = { success: true }

onCliListUpdated((list) => broadcast('agent:clis-updated', list))

export const agentRouter = {
	clis: invokeProcedure(() => detectClis()),
	redetectClis: invokeProcedure(() => detectClis({ force: true })),
	/** Always `null`, because agents only tell their models once they run: see `StartedSession`. */
	listModels: invokeProcedure((_context, _cliId?: string) => null),
	listCliSkills: invokeProcedure(() => listCliSkills()),

	getSettings: invokeProcedure(readAgentSettings),
	setSettings: validatedProcedure(AgentSettingsInput, (settings, { senderId }) =>
		wrapped(async () => {
			// Saving comes first: if the chosen folder is refused, this throws, and neither the
			// running agents nor the other pages see a change.
			const stored = await saveAgentSettings(settings)
			// A missing flag counts as off. Since a save replaces all settings, saving only a new
			// `defaultModel` also turns auto-approval off for the agents that are running.
			agentManager.setAutoApprove(stored.autoApprovePermissions === true)
			// The sender is left out because it gets the stored settings as its answer. The others
			// get no data with the event, just the news that something changed.
			broadcast('agent:settings-changed', undefined, { except: senderId })
			return stored
		}),
	),
	/** The page passes the dialog's title in its own language. */
	pickWorkspaceDir: validatedProcedure(text.default('Select agent workspace directory'), async (title) => {
		// An empty result leaves `path` undefined, which is reported as canceled.
		const [path] = await dialogs().open({ title, folder: true })
		return path === undefined ? { canceled: true as const } : { canceled: false as const, path }
	}),

	listSessionsForCanvas: validatedProcedure(ofCanvas, ({ canvasId }) => wrapped(() => listSessionEntries(canvasId))),
	getActiveSession: validatedProcedure(ofCanvas, ({ canvasId }) =>
		wrapped(() => agentManager.getActiveSession(canvasId)),
	),
	startForCanvas: validatedProcedure(
		z.object({ canvasId: id, cliId: id.optional(), model: id.optional() }),
		(request) => wrapped(() => agentManager.startForCanvas(request)),
	),
	createSession: validatedProcedure(
		z.object({ canvasId: id, cliId: id.optional(), title: title.optional() }),
		(request) => wrapped(() => agentManager.createSession(request)),
	),
	switchSession: validatedProcedure(ofEntry, (request) => wrapped(() => agentManager.switchSession(request))),
	stopForCanvas: validatedProcedure(ofCanvas, ({ canvasId }) =>
		wrapped(async () => {
			await agentManager.stopForCanvas(canvasId)
			return succeeded
		}),
	),
	renameSession: validatedProcedure(ofEntry.extend({ title }), ({ canvasId, entryId, title }) =>
		wrapped(() => patchSessionEntry(canvasId, entryId, { title })),
	),
	loadTranscript: validatedProcedure(ofEntry, ({ entryId }) => wrapped(() => readChat(entryId))),

	/** Answers as soon as the turn has begun. Pages learn its outcome from events. */
	prompt: validatedProcedure(
		z.object({ sessionId: id, text: text.max(100_000), attachments: z.array(PromptAttachment).max(20).optional() }),
		({ sessionId, text, attachments }) => {
			// `session` throws at once if the agent has ended, so the page learns of that from
			// this call. What goes wrong later in the turn no longer reaches this answer.
			const turn = agentManager.session(sessionId).prompt(text, attachments)
			// The turn isn't awaited, so its rejection has to be caught here; otherwise it would
			// be an unhandled rejection in the main process.
			turn.catch((error) => console.error('[agent] a turn failed:', error))
			return succeeded
		},
	),
	cancel: validatedProcedure(text, (sessionId) => {
		// Uses `findSession` instead of `session`, so canceling an agent that has already ended
		// succeeds without doing anything.
		agentManager.findSession(sessionId)?.cancel()
		return succeeded
	}),
	answerPermission: validatedProcedure(
		z.object({ sessionId: id, requestId: id, optionId: text.nullable() }),
		({ sessionId, requestId, optionId }) => {
			// An empty `optionId` passes the schema and is turned into `null` here, so both mean
			// that no option was chosen.
			agentManager.session(sessionId).answerPermission(requestId, optionId || null)
			return succeeded
		},
	),
	setAutoApprovePermissions: validatedProcedure(
		z.object({ sessionId: id, enabled: z.boolean() }),
		({ sessionId, enabled }) => {
			// Changes this one agent only. The stored setting and the switch that `agentManager`
			// remembers for later starts stay as they are, unlike in `setSettings`.
			agentManager.session(sessionId).setAutoApprove(enabled)
			return succeeded
		},
	),
	setModel: validatedProcedure(z.object({ sessionId: id, model: id }), async ({ sessionId, model }) => {
		await agentManager.session(sessionId).setModel(model)
		return succeeded
	}),
	stop: validatedProcedure(text, async (sessionId) => {
		// As with `cancel`, an agent that is already gone counts as stopped. For a running one,
		// the answer waits until `end` has finished.
		await agentManager.findSession(sessionId)?.end()
		return succeeded
	}),
	subscribe: subscriptionProcedure(() => agentEvents),
	setCanvasSelection: validatedProcedure(
		z.object({ nodeIds: z.array(text), edgeId: text.nullable() }).nullable(),
		(selection) => {
			setCanvasSelection(selection)
			return succeeded
		},
	),

	confirmPlan: validatedProcedure(text, async (planId) => {
		const plan = await takePlan(planId)
		if (!plan) throw new IpcError('INTERNAL', reason('planGone'))
		return plan
	}),
	rejectPlan: validatedProcedure(text, (planId) => ({ success: rejectPlan(planId) })),
}
