// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
	type AgentEvent,
	type AgentSettings,
	type AgentStatus,
	type CanvasPlanEvent,
	type ChatItem,
	Failure,
	type PlannedOp,
	reason,
	sentenceOf,
	type Why,
} from '#shared'
import { answerPages } from '../../tests/answerPages'
import { setNodes, useCanvas } from '../canvas/store'
import { undo } from '../canvas/workspace/actions/undo'
import { restartHistory } from '../canvas/workspace/steps'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { useAgentSettings } from '../core/agents/agentSettings'
import { registerNodes } from '../nodes'
import { setAutoApprovePermissions } from './controls'
import { followAgent } from './followAgent'
import { confirmPlan, shouldAutoApplyPlan } from './plans'
import { sendDraft, useDraft } from './prompts'
import { createSession, endSession, startSession, stopSession, switchSession } from './sessions'
import { useAgent } from './useAgent'

// Runs once for all tests. `beforeEach` sets the stores back, but it doesn't register the nodes
// again.
registerNodes()

let pages: ReturnType<typeof answerPages>
let stop: () => void
let settings: AgentSettings
/** The state of the main process: the conversations, the running session, and the plans that wait for the user. */
let entries: Map<string, { id: string; canvasId: string; title: string; cliId: string; transcript: ChatItem[] }>
/**
 * One session at most is live here: a start on another canvas replaces it.
 */
let live: { sessionId: string; entryId: string; canvasId: string } | undefined
/**
 * A confirmed plan leaves this list, so confirming it again throws, and `waiting` no longer
 * returns it.
 */
let plans: CanvasPlanEvent[]
/**
 * Numbers both entries and sessions. The first start on an empty canvas therefore makes entry `e1`
 * and session `s2`.
 */
let started: number
/**
 * While this is set, each start and each prompt fails with it, before anything is recorded.
 */
let refusal: Why | undefined
let prompts: { text: string; attachments?: unknown[] }[]

const chat = () => useAgent.getState().entries
const textsOfChat = () => chat().map((item) => ('text' in item ? `${item.kind}: ${item.text}` : item.kind))
const statesOfPlans = () => chat().flatMap((item) => (item.kind === 'plan' ? [item.state] : []))
/**
 * The default is worked out at each call, so an event goes to the session that is live at that
 * moment. Names such as 'external' stand for sessions other than the live one.
 */
const say = (event: AgentEvent, sessionId = live?.sessionId ?? 'none') =>
	pages.publish('agent.subscribe', { sessionId, event })
/**
 * Lets promises finish while the fake clock moves on by 50 ms. That is longer than a frame of
 * about 16 ms, so collected text has been drawn afterwards.
 */
const settled = () => vi.advanceTimersByTimeAsync(50)

/**
 * A `Map` keeps the order of insertion, so this is the entry made last, even if an older one has
 * been resumed since.
 */
const latestOf = (canvasId: string) => [...entries.values()].findLast((entry) => entry.canvasId === canvasId)
const listed = ({ transcript, canvasId, ...entry }: NonNullable<ReturnType<typeof latestOf>>) => ({
	...entry,
	durableHandle: null,
	createdAt: 1,
	lastUsedAt: 1,
})
/**
 * Without `entryId` a new conversation begins, otherwise the known one goes on with its title and
 * transcript. The tool is read from `settings` at each call, so a changed default counts from the
 * next start.
 */
function start(canvasId: string, entryId?: string) {
	if (refusal) throw new Failure(refusal)
	const id = entryId ?? `e${++started}`
	const cliId = settings.defaultCliId ?? ''
	if (!entries.has(id)) entries.set(id, { id, canvasId, title: '', cliId, transcript: [] })
	live = { sessionId: `s${++started}`, entryId: id, canvasId }
	return { ...live, traceId: 't1', cliId, cliName: cliId.toUpperCase(), models: ['small', 'large'], model: 'large' }
}

// The fake clock comes first and `followAgent` last, so that the page starts with its timers
// faked, its answers ready and its canvas open.
beforeEach(async () => {
	vi.useFakeTimers()
	// jsdom has no `matchMedia`.
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	// The tests compare parts of English sentences, such as those in toasts and hints.
	localStorage.setItem('vellora:locale', 'en-US')
	settings = { defaultCliId: 'claude', defaultWorkspaceDir: '/agent' }
	entries = new Map()
	live = undefined
	plans = []
	started = 0
	refusal = undefined
	prompts = []
	// The answers read the variables above when they are called. A test can reassign `settings` or
	// `refusal` at any time, and the next call goes by it.
	pages = answerPages({
		agent: {
			clis: () => [{ id: 'claude', name: 'Claude Code', available: true, caveats: [] }],
			getSettings: () => settings,
			setSettings: (changed) => {
				// Replaces the settings instead of merging them: whatever the page doesn't send is
				// lost. The test about another window relies on this.
				settings = { ...changed, defaultWorkspaceDir: '/agent' }
				return settings
			},
			setAutoApprovePermissions: () => ({ success: true }),
			listCliSkills: () => [{ name: 'ad-video', body: 'Make an ad.', source: 'builtin' }],
			listSessionsForCanvas: ({ canvasId }) =>
				[...entries.values()].filter((entry) => entry.canvasId === canvasId).map(listed),
			// `null` stands for a canvas without conversations. If there is one but the live
			// session belongs to another canvas, the entry comes with `sessionId: null`.
			getActiveSession: ({ canvasId }) => {
				const entry = latestOf(canvasId)
				if (!entry) return null
				const isLive = live?.canvasId === canvasId
				const { cliId } = entry
				return { entry: listed(entry), sessionId: isLive ? live!.sessionId : null, cliId, cliName: 'X', status: 'idle' }
			},
			loadTranscript: ({ entryId }) => entries.get(entryId)?.transcript ?? [],
			// Continues the latest conversation of the canvas and makes one only if there is none,
			// whereas `createSession` makes a new one each time.
			startForCanvas: ({ canvasId }) => start(canvasId, latestOf(canvasId)?.id),
			createSession: ({ canvasId }) => start(canvasId),
			switchSession: ({ canvasId, entryId }) => start(canvasId, entryId),
			stopForCanvas: () => {
				// Has to come before `live` is cleared, because `say` takes the session's id from
				// there. Otherwise the event would go to 'none'.
				say({ type: 'session_ended' })
				live = undefined
				return { success: true }
			},
			renameSession: ({ entryId, title }) => {
				entries.get(entryId)!.title = title
				return listed(entries.get(entryId)!)
			},
			prompt: (prompt) => {
				if (refusal) throw new Failure(refusal)
				prompts.push(prompt)
				return { success: true }
			},
			confirmPlan: (planId) => {
				const plan = plans.find((one) => one.planId === planId)
				if (!plan) throw new Error('This proposal has expired or already been processed')
				plans = plans.filter((one) => one !== plan)
				return plan
			},
		},
		canvas: {
			waiting: ({ canvasId }) => ({ plans: plans.filter((plan) => plan.canvasId === canvasId) }),
		},
	})
	// The stores are shared by all tests of this file, so what an earlier test left in them has to
	// be taken out by hand.
	setNodes([])
	restartHistory()
	useDraft.setState({ text: '', attachments: [] })
	// `true` replaces the whole state instead of merging into it.
	useAgentSettings.setState({ settings: undefined }, true)
	useWorkspace.setState({ isOpen: true, canvasId: 'c1', isAgentOpen: false })
	stop = followAgent()
	await settled()
})
afterEach(() => {
	stop()
	vi.useRealTimers()
})

const openPanel = async () => {
	useWorkspace.setState({ isAgentOpen: true })
	await settled()
}
/**
 * The nodes are emptied and not kept for a later return. Whatever is on a canvas after this was
 * put there by plans that were still to be applied.
 */
const openCanvas = async (canvasId: string) => {
	useWorkspace.setState({ isOpen: false })
	setNodes([])
	useWorkspace.setState({ isOpen: true, canvasId })
	await settled()
}

test('opening the panel starts the chosen tool, and what it says is drawn once a frame', async () => {
	expect(live).toBeUndefined()
	await openPanel()
	expect(useAgent.getState()).toMatchObject({ status: 'ready', selectedModel: 'large', session: { cliId: 'claude' } })

	const draw = vi.fn()
	const stopCounting = useAgent.subscribe(draw)
	// Three pieces arrive within one frame. They are joined and drawn with a single change of the
	// store, which `draw` counts.
	for (const text of ['One ', 'two ', 'three']) say({ type: 'message_delta', text })
	// Belongs to a session that the page doesn't show, so its text must not turn up in the chat.
	say({ type: 'message_delta', text: ' of another' }, 'another')
	expect(draw).not.toHaveBeenCalled()
	await settled()
	expect(draw).toHaveBeenCalledTimes(1)
	stopCounting()
	expect(textsOfChat()).toEqual(['message: One two three'])
})

test('the first words of a session come before the answer that names it', async () => {
	const words: AgentEvent = { type: 'system_notice', text: 'It has forgotten', tone: 'warning' }
	pages.answer({
		agent: {
			startForCanvas: ({ canvasId }) => {
				const answer = start(canvasId)
				// `start` has already made the session live, so the event carries its id, but the
				// page learns that id only from the answer returned below.
				say(words)
				return answer
			},
		},
	})
	await openPanel()
	expect(textsOfChat()).toEqual(['system: It has forgotten'])
})

test('a session that answers late binds no other canvas', async () => {
	let answer = () => {}
	const slowly = new Promise<void>((resolve) => {
		answer = resolve
	})
	// `start` runs only once `answer` is called. By then the page shows c2, while the session is
	// made for c1.
	pages.answer({ agent: { startForCanvas: ({ canvasId }) => slowly.then(() => start(canvasId)) } })
	await openPanel()
	// With the panel closed, c2 gets no session of its own, so any session found at the end would
	// be the late one.
	useWorkspace.setState({ isAgentOpen: false })
	await openCanvas('c2')
	answer()
	await settled()
	expect(useAgent.getState()).toMatchObject({ canvasId: 'c2', session: undefined, pending: false })
})

test('an agent that is done while its canvas is still being read is known to be', async () => {
	await openPanel()
	await openCanvas('c2')
	// `status` is read when the page asks, and the list is held back until `list` is called. So
	// the page first hears 'thinking', then the event with 'idle', and only then can it finish
	// reading. The older answer must not win.
	let [status, list] = ['thinking' as AgentStatus, () => {}]
	const slowly = new Promise<void>((resolve) => {
		list = resolve
	})
	// The first entry is the one of c1, because its session was started first. That session was
	// `s2`.
	const [known] = [...entries.values()].map(listed)
	pages.answer({
		agent: {
			getActiveSession: () => ({ entry: known!, sessionId: 's2', cliId: 'claude', cliName: 'Claude', status }),
			listSessionsForCanvas: () => slowly.then(() => [known!]),
		},
	})
	await openCanvas('c1')
	status = 'idle'
	say({ type: 'status', status }, 's2')
	list()
	await settled()
	expect(useAgent.getState()).toMatchObject({ session: { id: 's2' }, status: 'idle' })
})

test('an agent that dies at its start is not started again before somebody does something about it', async () => {
	await openPanel()
	say({ type: 'session_ended', failedStart: 'agent process exited (code 1)' })
	// Cleared by hand, since the event changes only the page. Any new start would set `live`
	// again, so `undefined` below proves that there was none.
	live = undefined
	await settled()
	expect(live).toBeUndefined()
	expect(useAgent.getState().startError).toBe('agent process exited (code 1)')

	// The user comes back from the settings, first without a change and then with another agent.
	window.dispatchEvent(new Event('focus'))
	await settled()
	expect(live).toBeUndefined()
	settings = { ...settings, defaultCliId: 'gemini' }
	window.dispatchEvent(new Event('focus'))
	await settled()
	expect(useAgent.getState()).toMatchObject({ startError: undefined, session: { cliId: 'gemini' } })

	// After a session has ended, the next one may start by itself.
	const { session } = useAgent.getState()
	// Without `failedStart` the session counts as one that did start, so the open panel gets a new
	// one with another id.
	say({ type: 'session_ended' })
	await settled()
	expect(useAgent.getState()).toMatchObject({
		status: 'ready',
		session: { id: expect.not.stringMatching(session!.id) },
	})
})

test('who chose another tool gets it unless the first one has spoken', async () => {
	await openPanel()
	settings = { ...settings, defaultCliId: 'gemini' }
	// The settings change while they are still open.
	pages.push('agent:settings-changed')
	await settled()
	expect(useAgent.getState().session?.cliId).toBe('gemini')

	// From here on the conversation has content, so a changed default no longer replaces the
	// session.
	say({ type: 'message_delta', text: 'Hello' })
	await settled()
	settings = { ...settings, defaultCliId: 'claude' }
	window.dispatchEvent(new Event('focus'))
	await settled()
	expect(useAgent.getState().session?.cliId).toBe('gemini')
})

test('sessions of a canvas are switched with their chats; one that fails leaves the old one at work', async () => {
	await openPanel()
	const [first] = entries.keys()
	// Only the main process knows this text. The page gets to see it by loading the transcript
	// when it switches back.
	entries.get(first!)!.transcript = [{ kind: 'message', id: 'm1', role: 'assistant', text: 'Old', open: false }]
	await createSession()
	expect(chat()).toEqual([])
	await switchSession(first!)
	expect(textsOfChat()).toEqual(['message: Old'])

	// `start` throws before it touches `live`, so the old session is still running and the page
	// has to keep it along with its chat.
	refusal = 'Maximum 4 agent sessions'
	const { session } = useAgent.getState()
	await createSession()
	expect(useAgent.getState()).toMatchObject({ session, status: 'idle', pending: false })
	expect(textsOfChat()).toEqual(['message: Old', 'error: Maximum 4 agent sessions'])

	refusal = undefined
	say({ type: 'permission_request', requestId: 'r', title: 'ls', options: [] })
	// An open panel could start the next session by itself, and the status would not stay
	// 'offline'.
	useWorkspace.setState({ isAgentOpen: false })
	await stopSession()
	expect(useAgent.getState()).toMatchObject({ session: undefined, status: 'offline' })
	expect(chat().at(-1)).toMatchObject({ state: 'expired' })
})

test('a prompt names its session, and one that is refused goes back into its field', async () => {
	await openPanel()
	const attachments = [{ name: 'cat.png', mimeType: 'image/png', data: 'AA==' }]
	// The spaces around the text are dropped. The 61 letters that remain are one too many for a
	// title, which keeps 60 and ends in "…".
	useDraft.setState({ text: ` ${'x'.repeat(61)} `, attachments })
	await sendDraft()
	expect(prompts).toMatchObject([{ text: 'x'.repeat(61), attachments }])
	expect(chat()[0]).toMatchObject({ role: 'user', attachments: [{ name: 'cat.png', mimeType: 'image/png' }] })
	expect(useAgent.getState().sessionEntries[0]?.title).toBe(`${'x'.repeat(60)}…`)

	// The agent is working, so nothing is sent.
	useDraft.setState({ text: 'And now', attachments })
	await sendDraft()
	expect(prompts).toHaveLength(1)

	// Ends the turn, as the draft would otherwise stay unsent as before.
	say({ type: 'status', status: 'idle' })
	refusal = reason('agentBusy')
	await sendDraft()
	expect(useDraft.getState()).toEqual({ text: 'And now', attachments })
	// The first item is the prompt that was accepted. The refused one has left no message of the
	// user, only the error.
	expect(textsOfChat().slice(1)).toEqual([`error: ${sentenceOf(refusal)}`])
	// The refusal says that the agent is busy, so the page goes by that and not by the 'idle' it
	// heard before.
	expect(useAgent.getState().status).toBe('thinking')
})

// The last column is what the field holds afterwards. The prompt returns to it only if the agent
// ended without having said anything.
test.each([
	['who is not heard need not write it again', '', 'Make a film'],
	['who is heard has an empty field', 'A film', ''],
])('when an agent ends, %s', async (_, answer, left) => {
	await openPanel()
	useDraft.setState({ text: 'Make a film', attachments: [] })
	await sendDraft()
	if (answer) say({ type: 'message_delta', text: answer })
	say({ type: 'error', message: 'Not signed in' })
	say({ type: 'session_ended', failedStart: 'Not signed in' })
	expect(useDraft.getState().text).toBe(left)
})

// The command is replaced by the skill's text, and what follows it comes after an empty line, with
// its inner spaces kept. Names are case-sensitive, and an unknown one is sent as typed.
test.each([
	['/ad-video', 'Make an ad.'],
	['/ad-video for  shoes ', 'Make an ad.\n\nfor  shoes'],
	['/Ad-video for shoes', '/Ad-video for shoes'],
	['/another', '/another'],
])('%j is sent as %j to tools that know no skills', async (typed, sent) => {
	await openPanel()
	useDraft.setState({ text: typed })
	await sendDraft()
	expect(prompts[0]?.text).toBe(sent)
})

// The first two replies show no plan and no reason, so the hint appears. "What is here?" asks for
// nothing new, and the last reply ends in a question, which the agent may ask first.
test.each([
	['Make a poster', 'I wrote make.py\nfor you', true],
	['Make a poster', '', true],
	['What is here?', 'Nothing', false],
	['Make a poster', 'Gladly.\nWhich **size** do you want?', false],
])('who asked %j and got %j is told that nothing was made: %s', async (asked, reply, isTold) => {
	await openPanel()
	useDraft.setState({ text: asked })
	await sendDraft()
	if (reply) say({ type: 'message_delta', text: reply })
	say({ type: 'turn_end' })
	const hint = chat().at(-1)
	expect(hint?.kind === 'warn').toBe(isTold)
	// The hint quotes only the first line of the reply. An empty reply leaves nothing to quote.
	if (isTold && reply) expect(hint).toHaveProperty('text', expect.stringContaining('started with "I wrote make.py…"'))
})

test('who has kept the agent from it is not told that nothing was made', async () => {
	await openPanel()
	useDraft.setState({ text: 'Make a poster' })
	await sendDraft()
	say({ type: 'permission_request', requestId: 'r', title: 'propose', options: [] })
	// A permission that wasn't granted counts as a reason. Without it the hint would appear, as
	// the reply below is no question.
	say({ type: 'permission_settled', requestId: 'r', outcome: 'denied' })
	say({ type: 'message_delta', text: 'Then I leave it.' })
	say({ type: 'turn_end' })
	expect(chat().at(-1)).toMatchObject({ kind: 'message' })
})

const add = (id: string): PlannedOp => ({ op: 'add_node', id, node: { type: 'note', label: id } })
/** Adds a plan. Each test needs its own ids, because the page remembers which plans were decided. */
const plan = (planId: string, canvasId: string, ops: PlannedOp[], more = {}): CanvasPlanEvent => {
	const made: CanvasPlanEvent = { type: 'canvas_plan', planId, canvasId, ops, summary: planId, ...more }
	// Makes the plan known to the main process only. A test still has to publish it with `say`.
	plans.push(made)
	return made
}
/**
 * A deletion is never applied unasked, so a plan with it waits for the user.
 */
const remove: PlannedOp = { op: 'delete_node', id: 'n1' }
const nodeIds = () => useCanvas.getState().nodes.map(({ id }) => id)

test('a plan waits for its own canvas, whoever made it, and one undo takes it back', async () => {
	say(plan('a1', 'c2', [add('n1'), add('n2')]), 'external')
	say(plan('a2', 'c2', [remove]), 'external')
	await settled()
	expect([chat(), nodeIds()]).toEqual([[], []])

	await openCanvas('c2')
	expect(statesOfPlans()).toEqual(['auto', 'pending'])
	expect(nodeIds()).toEqual(['n1', 'n2'])

	// The user presses twice.
	await Promise.all([confirmPlan('a2'), confirmPlan('a2')])
	expect(statesOfPlans()).toEqual(['auto', 'applied'])
	expect(nodeIds()).toEqual(['n2'])
	// Each plan is one step: the first undo brings back `n1`, the second takes away both nodes of
	// `a1`.
	undo()
	expect(nodeIds()).toEqual(['n1', 'n2'])
	undo()
	expect(nodeIds()).toEqual([])
})

test('a plan whose canvas is left while it is confirmed is applied when people come back', async () => {
	say(plan('b1', 'c1', [add('n1'), remove, add('n2')]))
	const confirmed = confirmPlan('b1')
	// The confirmation is still under way. Once it is through, `waiting` no longer lists the plan,
	// so the page itself has to keep it for c1.
	useWorkspace.setState({ isOpen: false })
	useWorkspace.setState({ isOpen: true, canvasId: 'c2' })
	await confirmed
	await settled()
	expect(nodeIds()).toEqual([])
	await openCanvas('c1')
	expect(nodeIds()).toEqual(['n2'])
})

test('a plan whose nodes people have deleted is never called applied', async () => {
	const change = (id: string): PlannedOp => ({ op: 'update_node', id, patch: { data: { jobId: 'j' } } })
	say(plan('g1', 'c1', [add('n1')]))
	// The job keeps this plan from being applied unasked. Its only node doesn't exist, so it
	// expires, while `g3` still finds `n1` and is applied.
	say(plan('g2', 'c1', [change('gone')], { jobIds: ['j'] }))
	say(plan('g3', 'c1', [change('gone'), change('n1')], { jobIds: ['j'] }))
	await settled()
	await confirmPlan('g2')
	expect(useWorkspace.getState().toast?.message).toContain('records')
	await confirmPlan('g3')
	expect(statesOfPlans()).toEqual(['auto', 'expired', 'applied'])

	const order = { made: { image: 1 }, costUsd: 1, unpriced: 0 }
	// With an order still to come, a plan that finds no node is rejected instead of expiring.
	say(plan('g4', 'c1', [change('gone')], { jobIds: ['j'], laterOrder: order }))
	pages.answer({ agent: { rejectPlan: () => ({ success: true }) } })
	await confirmPlan('g4')
	expect(statesOfPlans().at(-1)).toBe('rejected')
})

// The first column also serves as the id of the plan, which keeps the ids of the two rows apart.
test.each([
	['now', { jobId: 'j', status: 'active' }],
	['once others have ended', { status: 'waiting-upstream' }],
])('what people have ordered for a node themselves arrives before an agent may replace it: %s', async (when, made) => {
	const data = { status: 'active', jobId: 'by hand' }
	say(plan(`own ${when}`, 'c1', [{ op: 'add_node', id: 'n1', node: { type: 'note', label: 'Cat', data } }]))
	say(plan(when, 'c1', [{ op: 'update_node', id: 'n1', patch: { data: made } }], { jobIds: ['j'] }))
	await settled()
	await confirmPlan(when)
	expect(useWorkspace.getState().toast?.message).toContain('"Cat" is being generated')
	expect(statesOfPlans()).toEqual(['auto', 'pending'])
	// The user's own job has ended. The same plan can now be confirmed, so the first attempt must
	// not have used it up in the main process.
	setNodes((nodes) => nodes.map((node) => ({ ...node, data: { status: 'completed' } })))
	await confirmPlan(when)
	expect(statesOfPlans()).toEqual(['auto', 'applied'])
})

test('a film that waited for its picture is never taken for undone', async () => {
	const waiting = { status: 'waiting-upstream', jobId: 'later' }
	const film: PlannedOp = { op: 'add_node', id: 'film', node: { type: 'video', label: 'Film', data: waiting } }
	say(plan('film', 'c1', [film]))
	await settled()
	const begins = (planId: string, jobId: string): void => {
		const patch = { data: { status: 'active', jobId } }
		say(plan(planId, 'c1', [{ op: 'update_node', id: 'film', patch }], { system: true, jobIds: [jobId] }), 'system')
	}
	// The node waits for the job 'later', so this plan names a job that isn't its own. The next
	// one names the right job.
	begins('another', 'another')
	begins('begun', 'later')
	await settled()
	expect(useCanvas.getState().nodes).toMatchObject([{ data: { status: 'active', jobId: 'later' } }])
	// One undo removes the film, so the start of its job has added no step of its own.
	undo()
	expect(nodeIds()).toEqual([])
})

test('plans end with their session', async () => {
	await openPanel()
	say(plan('d1', 'c1', [remove]))
	say(plan('d2', 'c1', [remove]), 'external')
	// The main process drops the plan of the ended session. The other one came from outside and
	// goes on waiting.
	plans = plans.filter(({ planId }) => planId !== 'd1')
	say({ type: 'session_ended', failedStart: 'gone' })
	await settled()
	expect(statesOfPlans()).toEqual(['expired', 'pending'])
})

const adds = (count: number) => Array.from({ length: count }, (_, index) => add(`n${index}`))
// The last two columns tell whether a plan is applied without and with the user's general leave.
// Leave lifts the limit of 8 nodes and allows jobs, but not deletions, moves or empty plans.
test.each([
	['8 new nodes', adds(8), [], true, true],
	['9 new nodes', adds(9), [], false, true],
	['a job', adds(1), ['j'], false, true],
	['a deletion', [...adds(1), remove], [], false, false],
	['a move', [{ op: 'move_node', id: 'n1', x: 0, y: 0 } as const], [], false, false],
	['nothing', [], [], false, false],
])('%s: applied unasked', (_, ops, jobIds, normally, withLeave) => {
	expect(shouldAutoApplyPlan({ ops, jobIds }, false)).toBe(normally)
	expect(shouldAutoApplyPlan({ ops, jobIds }, true)).toBe(withLeave)
	// `outside` and `isUnasked` each outweigh the leave, even for a plan that would otherwise be
	// applied.
	expect(shouldAutoApplyPlan({ ops, jobIds, outside: { name: '' } }, true)).toBe(false)
	expect(shouldAutoApplyPlan({ ops, jobIds, isUnasked: true }, true)).toBe(false)
})

test('a switch keeps what another window has changed since', async () => {
	await openPanel()
	// Changed behind the page's back, which still holds the older settings. If it sent those with
	// its own change, both values would be lost.
	settings = { ...settings, autoRunChains: false, workspaceDir: '/films' }
	setAutoApprovePermissions(true)
	// Shown at once, before the main process has answered.
	expect(useAgentSettings.getState().settings?.autoApprovePermissions).toBe(true)
	await settled()
	expect(settings).toMatchObject({ autoRunChains: false, workspaceDir: '/films', autoApprovePermissions: true })
	expect(useAgentSettings.getState().settings).toEqual(settings)
})

test('an agent goes on without asking only when that is stored, and asks again in any case', async () => {
	await openPanel()
	const asksAgain = vi.fn(() => ({ success: true }))
	const setSettings = () => {
		throw new Error('The disk is full')
	}
	pages.answer({ agent: { setSettings, setAutoApprovePermissions: asksAgain } })
	setAutoApprovePermissions(true)
	await settled()
	expect(useAgentSettings.getState().settings?.autoApprovePermissions).toBeUndefined()
	// Leave is given only by storing it, so the running session hears nothing when that fails.
	expect(asksAgain).not.toHaveBeenCalled()
	// Taking leave back goes to the session before it is stored, so the full disk can't prevent
	// it.
	setAutoApprovePermissions(false)
	await settled()
	expect(asksAgain).toHaveBeenCalledWith({ sessionId: live?.sessionId, enabled: false })
})

test('an agent that somebody ends makes room for another one until the panel is opened again', async () => {
	await openPanel()
	await endSession()
	// The panel is still open, yet nothing follows: a session ended by the user isn't replaced
	// until the panel is opened anew.
	await settled()
	expect(live).toBeUndefined()
	useWorkspace.setState({ isAgentOpen: false })
	await openPanel()
	expect(live).toBeDefined()
})

test('a failed start is tried again only when asked for', async () => {
	refusal = 'No such tool'
	await openPanel()
	expect(useAgent.getState()).toMatchObject({ startError: 'No such tool', status: 'offline' })
	refusal = undefined
	// The cause is gone, but time alone must not lead to another attempt.
	await settled()
	expect(live).toBeUndefined()
	await startSession()
	expect(useAgent.getState()).toMatchObject({ startError: undefined, status: 'ready' })
})
