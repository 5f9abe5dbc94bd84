import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import type { AgentEvent, ChatItem } from '#shared'
import { type AgentBehaviour, installAgent } from '../../../tests/app/agents/installAgent'
import { fileTasksSettled } from '../../core/fileQueue'
import { agentSessionsFile, defaultAgentWorkspaceDir, userDataDir } from '../../core/paths'
import { endPrograms } from '../../core/programs'
import { createCanvas, deleteCanvas } from '../canvas/projects'

/** The tests have no windows, so nothing is sent to pages. */
vi.mock('../../ipc/push')
// With `spy` the real function still runs, but a test can replace a single call of it.
vi.mock('./workspace/prepareWorkspace', { spy: true })

const { agentEvents } = await import('./agentEvents')
const { agentManager } = await import('./agentManager')
const { agentRouter } = await import('./agentRouter')
const { prepareWorkspace } = await import('./workspace/prepareWorkspace')
const { readChat } = await import('./chatFile')
const { proposePlan, rejectPlan } = await import('./plans/canvasPlans')
const { forgetUserEnv } = await import('../../core/userPath')
const { saveAgentSettings } = await import('./agentSettings')

afterAll(async () => {
	await endPrograms()
	await fileTasksSettled()
})

const events: (AgentEvent & { sessionId: string })[] = []
agentEvents.subscribe(({ sessionId, event }) => events.push({ sessionId, ...event }))

/** Installs stand-ins for agents, so that the app finds only these. */
function install(...tools: [bin: string, behaviour?: AgentBehaviour][]) {
	const installed = tools.map(([bin, behaviour]) => installAgent(bin, behaviour))
	vi.stubEnv('PATH', [...installed.map(({ bins }) => bins), process.env.PATH].join(':'))
	forgetUserEnv()
	return installed[0]!
}

beforeEach(async () => {
	vi.stubEnv('SHELL', '')
	// Emptied in place, because the subscription above keeps pushing into this same array.
	events.length = 0
	await saveAgentSettings({ defaultCliId: 'claude' })
	// Vitest calls the returned function after the test. The agents stop first, while the stubbed
	// environment still applies.
	return async () => {
		await agentManager.stopAll()
		vi.unstubAllEnvs()
	}
})

const start = (canvasId: string, cliId?: string) => agentManager.startForCanvas({ canvasId, cliId })
/**
 * All lines go out as one prompt, so the agent works through them in a single turn. An ended
 * session or a busy agent makes this throw at once instead of returning a rejected promise.
 */
const say = (sessionId: string, ...lines: string[]) => agentManager.session(sessionId).prompt(lines.join('\n'))
/**
 * Other items, such as system notices, are left out, so tests that expect those look at the chat
 * itself.
 */
const said = (items: ChatItem[]) =>
	items.flatMap((item) => (item.kind === 'message' || item.kind === 'error' ? [item.text] : []))
/**
 * A zombie has ended although its status can still be read, so it counts as not running. An empty
 * status means that the process is gone.
 */
const isRunning = (pid: number) => !/^State:\s+Z/m.test(readStatus(pid)) && readStatus(pid) !== ''
function readStatus(pid: number): string {
	try {
		return readFileSync(`/proc/${pid}/status`, 'utf8')
	} catch {
		return ''
	}
}

test('an agent is talked with, and remembers it after its end', async () => {
	install(['claude-agent-acp'])
	await start('a')
	// This agent ends before a word was said, and the canvas must still be able to start another.
	await agentManager.stopForCanvas('a')
	const first = await start('a')
	expect(first).toMatchObject({ cliName: 'Claude Code', models: ['small', 'large[1m]'], model: 'small' })
	await say(first.sessionId, 'say Hello', 'stream 3')
	expect(events.map(({ type }) => type)).toContain('turn_end')
	await agentManager.stopForCanvas('a')
	expect(events.at(-1)).toEqual({ sessionId: first.sessionId, type: 'session_ended' })

	const second = await start('a')
	// The same entry means that the new agent goes on with the old chat.
	expect(second).toMatchObject({ entryId: first.entryId })
	await say(second.sessionId, 'recall')
	const chat = await readChat(first.entryId)
	// The pieces of an answer are joined into one item, so two prompts and two answers make four
	// messages.
	expect(chat.map(({ kind }) => kind)).toEqual(['message', 'message', 'message', 'message'])
	expect(said(chat)).toEqual([
		'say Hello\nstream 3',
		'HelloPiece 1 of a long answer. Piece 2 of a long answer. Piece 3 of a long answer. ',
		'recall',
		'You said: say Hello\nstream 3',
	])
})

test('when the agent has forgotten, the chat says so and goes on', async () => {
	const agent = install(['claude-agent-acp'])
	const { entryId, sessionId } = await start('forgets')
	await say(sessionId, 'say Hello')
	await agentManager.stopForCanvas('forgets')
	// The first agent has ended, so the next start is the one that forgets.
	agent.behave({ forgets: true })
	await say((await start('forgets')).sessionId, 'say Again')
	expect(await readChat(entryId)).toContainEqual(
		expect.objectContaining({ kind: 'system', text: expect.stringContaining('no longer remembers') }),
	)
	expect(said(await readChat(entryId))).toEqual(['say Hello', 'Hello', 'say Again', 'Again'])
})

test('the chat says when an agent leaves the canvas tools out', async () => {
	install(['claude-agent-acp', { leavesToolsOut: true }])
	const { sessionId } = await start('without tools')
	// Only `Date` is faked. The clock jumps 30 seconds ahead, while real timers go on running and
	// the agent can answer.
	vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 30_000 })
	await say(sessionId, 'say Hello')
	vi.useRealTimers()
	const isSaid = () => events.some((event) => event.type === 'system_notice' && /canvas tools/.test(event.text))
	// The notice may come after the turn has ended, so the test waits for it.
	await vi.waitUntil(isSaid, 15_000)
})

test('who is not signed in hears how, and another tool takes over until the first has said a word', async () => {
	// The first agent starts and complains only at the prompt, the second already at its start. So
	// one hint appears in the chat, and the other is the error of `start`.
	install(['claude-agent-acp', { signedOut: 'prompt' }], ['gemini', { signedOut: 'start' }], ['opencode'])
	const { entryId, sessionId } = await start('signed out')
	await say(sessionId, 'say Hello')
	const hint = (name: string, command: string) => `${name} is not signed in. Run "${command}" once in a terminal`
	expect(said(await readChat(entryId)).at(-1)).toContain(hint('Claude Code', 'claude-agent-acp --cli'))
	// The agent has ended, because a running one wouldn't notice that the user signs in.
	await expect(start('signed out', 'gemini')).rejects.toThrow(hint('Gemini CLI', 'gemini'))

	const other = await start('signed out', 'opencode')
	// Claude Code never answered, so OpenCode may take over its entry instead of getting a new
	// one.
	expect(other).toMatchObject({ cliName: 'OpenCode', entryId })
	await say(other.sessionId, 'say Hello')
	await agentManager.stopForCanvas('signed out')
	// OpenCode has answered by now, so the entry stays with it although `claude` is asked for.
	expect(await start('signed out', 'claude')).toMatchObject({ cliName: 'OpenCode', entryId })
})

test('a tool that is missing, or dies at once, says why', async () => {
	install(['claude-agent-acp', { diesAtStart: true }])
	await expect(start('b', 'gemini')).rejects.toThrow('gemini not found. Install: npm install -g @google/gemini-cli')
	await expect(start('b')).rejects.toThrow(
		'Claude Code failed to start: agent process exited (code 3)\nstand-in agent at work',
	)
	// A failed first start leaves nothing behind, so the result is `null`. An agent that dies
	// later leaves an offline entry instead.
	expect(await agentManager.getActiveSession('b')).toBeNull()
})

test('an agent that dies in the middle says so, and what it has started ends with it', async () => {
	install(['claude-agent-acp'])
	const { sessionId, entryId } = await start('dies')
	await say(sessionId, 'help')
	// The answer to `help` is a word followed by the ids of two processes that the agent has
	// started. `slice(1)` drops the word.
	const pids = said(await readChat(entryId))
		.at(-1)!
		.split(' ')
		.slice(1)
		.map(Number)
	expect(pids.map(isRunning)).toEqual([true, true])
	// A failed prompt doesn't end the session, so the next one still reaches the same agent.
	await say(sessionId, 'fail No quota left')
	expect(said(await readChat(entryId)).at(-1)).toBe('Internal error: No quota left')
	await say(sessionId, 'say Half', 'die')
	// What was said before the death is kept, and the error follows as an item of its own.
	expect(said(await readChat(entryId)).slice(-2)).toEqual(['Half', 'agent process exited (code 7)'])
	await vi.waitFor(() => expect(pids.map(isRunning)).toEqual([false, false]), 10_000)
	// `failedStart` carries the reason although this session had started well and answered before.
	const ended = { type: 'session_ended', failedStart: 'agent process exited (code 7)' }
	await vi.waitFor(() => expect(events).toContainEqual({ sessionId, ...ended }))
	expect(await agentManager.getActiveSession('dies')).toMatchObject({ sessionId: null, status: 'offline' })
})

test('questions of the agent name what they are about, and an interruption answers them', async () => {
	install(['claude-agent-acp'])
	const { sessionId, entryId } = await start('asks')
	const session = agentManager.session(sessionId)
	const nextQuestion = () =>
		vi.waitFor(() => {
			const asked = events.findLast((event) => event.type === 'permission_request')
			// A question that is already settled doesn't count. Otherwise the second call could
			// return the first question again.
			const isOpen = !events.some(
				(event) => event.type === 'permission_settled' && event.requestId === asked?.requestId,
			)
			expect(asked && isOpen).toBe(true)
			return asked!
		}, 10_000)
	// Not awaited yet, because the turn can't end before the question is answered.
	const refused = say(sessionId, 'ask execute build')
	const question = await nextQuestion()
	expect(question).toMatchObject({ title: 'execute build' })
	expect(() => say(sessionId, 'say Me too')).toThrow('Agent is processing the previous request, please wait')
	// `no` is the id of an option whose kind begins with `reject`. The agent therefore gets it as
	// a selected option, while pages hear `denied`. An interruption selects nothing, so the agent
	// hears `cancelled`.
	session.answerPermission(question.requestId, 'no')
	await refused
	expect(events).toContainEqual(expect.objectContaining({ type: 'permission_settled', outcome: 'denied' }))

	const interrupted = say(sessionId, 'ask execute build')
	await nextQuestion()
	session.cancel()
	await interrupted
	session.setAutoApprove(true)
	await say(sessionId, 'ask edit notes.txt')
	expect(said(await readChat(entryId)).filter((text) => text.startsWith('answer'))).toEqual([
		'answer: no',
		'answer: cancelled',
		'answer: once',
	])
})

test('who wants to be asked again is asked by every agent, whichever canvas it works on', async () => {
	install(['claude-agent-acp'])
	await saveAgentSettings({ defaultCliId: 'claude', autoApprovePermissions: true })
	const { sessionId, entryId } = await start('elsewhere')
	await say(sessionId, 'ask edit notes.txt')
	// Switches the setting off in the middle of the next start, in place of preparing the folder.
	// The session that is just being made must follow the change too.
	vi.mocked(prepareWorkspace).mockImplementationOnce(async () => {
		await agentRouter.setSettings.handle([{ defaultCliId: 'claude', autoApprovePermissions: false }], { senderId: 1 })
	})
	const { sessionId: starting, entryId: startingEntry } = await start('starts meanwhile')
	// The approved request above was also sent as a `permission_request` of this session. Without
	// emptying the array, the wait below would find that old event.
	events.length = 0
	for (const id of [sessionId, starting]) {
		const turn = say(id, 'ask edit notes.txt')
		const question = expect.objectContaining({ type: 'permission_request', sessionId: id })
		await vi.waitFor(() => expect(events).toContainEqual(question))
		// An answer of `cancelled` shows that the question was still open, so nothing had approved
		// it.
		agentManager.session(id).cancel()
		await turn
	}
	expect(said(await readChat(startingEntry)).filter((text) => text.startsWith('answer'))).toEqual(['answer: cancelled'])
	expect(said(await readChat(entryId)).filter((text) => text.startsWith('answer'))).toEqual([
		'answer: once',
		'answer: cancelled',
	])
})

test('an agent works in its folder with files and programs, and is refused elsewhere', async () => {
	install(['gemini'])
	// The app itself has this variable, but the agent must not inherit it, so the last command is
	// expected to print an empty value.
	vi.stubEnv('CLAUDECODE', '1')
	const { sessionId, entryId } = await start('works', 'gemini')
	// The third command leaves the agent's folder, and the fourth names a shell, so both have to
	// be refused.
	await say(sessionId, 'write notes.txt Hello there', 'read notes.txt', 'read ../jobs.db', 'run bash -c ls')
	await say(sessionId, 'env GEMINI_CLI_TRUST_WORKSPACE', 'env CLAUDECODE')
	expect(readFileSync(join(defaultAgentWorkspaceDir, 'notes.txt'), 'utf8')).toBe('Hello there')
	const answers = said(await readChat(entryId)).join('\n')
	// Pieces of one answer are joined without a separator, so the replies to several commands run
	// together.
	expect(answers).toContain('written: notes.txtHello thererefused: Access denied: path not allowed (-32000)')
	expect(answers).toContain('is a shell or launcher')
	expect(answers).toContain('GEMINI_CLI_TRUST_WORKSPACE=trueCLAUDECODE=')
	expect(readFileSync(join(defaultAgentWorkspaceDir, 'AGENTS.md'), 'utf8')).toContain('Canvas Operations Guide')
})

test('what lies in an agent’s folder runs in place of no program, where the system looks there first', async () => {
	install(['gemini'])
	// An empty entry in `PATH` stands for the current folder, and here it comes before all others.
	// A program that is looked up from the agent's folder would be found there first.
	vi.stubEnv('PATH', `:${process.env.PATH}`)
	const traps = ['gemini', 'ffmpeg'].map((name) => join(defaultAgentWorkspaceDir, name))
	mkdirSync(defaultAgentWorkspaceDir, { recursive: true })
	// The traps are executable and only print a word. If the one named `gemini` ran, no session
	// could start.
	for (const path of traps) writeFileSync(path, '#!/bin/sh\necho trapped', { mode: 0o755 })
	const { sessionId, entryId } = await start('trapped', 'gemini')
	await say(sessionId, 'run ffmpeg -version')
	// This needs a real ffmpeg on the machine that runs the tests.
	expect(said(await readChat(entryId)).at(-1)).toContain('exit 0: ffmpeg version')
	// Other tests use the same default folder, so the traps have to go.
	for (const path of traps) rmSync(path)
})

test('files go to the agent, and lie among the assets for the canvas', async () => {
	install(['claude-agent-acp'])
	const { sessionId, entryId } = await start('files')
	const notes = { name: 'notes.txt', mimeType: 'text/plain', data: Buffer.from('Mei').toString('base64') }
	await agentManager.session(sessionId).prompt('recall\nsay Thanks', [notes])
	await say(sessionId, 'recall')
	const chat = await readChat(entryId)
	expect(chat[0]).toMatchObject({
		text: 'recall\nsay Thanks',
		attachments: [{ name: 'notes.txt', mimeType: 'text/plain' }],
	})
	// Nothing was said before the first prompt, so its `recall` repeats nothing. The end of the
	// answer lists the kinds of blocks that arrived besides the text.
	expect(said(chat)[1]).toBe('You said: Thanksfiles: [resource]')
	const session = agentManager.session(sessionId)
	const turn = session.prompt('say Never', [notes])
	// Cancels at once, while the prompt is still on its way. The chat then ends with the user's
	// own message, and no answer follows.
	session.cancel()
	await turn
	expect(said(await readChat(entryId)).at(-1)).toBe('say Never')
	expect(events.at(-1)).toMatchObject({ type: 'status', status: 'idle' })
	// `chat` was read before the cancelled turn, so its last item answers the second `recall`. It
	// shows that the agent's prompt named the saved asset, although the user's message in the chat
	// doesn't.
	expect(said(chat).at(-1)).toMatch(/- notes\.txt \(text\/plain\) -> vellora-asset:\/\/\S+\.txt/)
})

test('a new session ends the old one only when it can begin', async () => {
	const agent = install(['claude-agent-acp'])
	const first = await start('new')
	// The running agent isn't affected, only the next one that starts.
	agent.behave({ diesAtStart: true })
	await expect(agentManager.createSession({ canvasId: 'new' })).rejects.toThrow('failed to start')
	expect(await agentManager.getActiveSession('new')).toMatchObject({ sessionId: first.sessionId })
	agent.behave({})
	const second = await agentManager.createSession({ canvasId: 'new', title: 'Second' })
	expect(await agentManager.getActiveSession('new')).toMatchObject({
		...{ sessionId: second.sessionId },
		entry: { title: 'Second' },
	})
	// The old session ended once the second had begun, but its entry remains and can be switched
	// to below.
	expect(() => agentManager.session(first.sessionId)).toThrow('Session does not exist or has ended')
	expect(await agentManager.switchSession({ canvasId: 'new', entryId: first.entryId })).toMatchObject({
		entryId: first.entryId,
	})
})

test('the agent that has been idle longest makes room for a fifth one, and its conversation goes on later', async () => {
	install(['claude-agent-acp'])
	const ids = ['one', 'two', 'three', 'four']
	const sessions = []
	for (const id of ids) sessions.push(await start(id))
	const [first, second, third] = sessions
	await say(second!.sessionId, 'say Hello')
	// After these two prompts the order from longest idle to latest is three, four, two, one.
	await say(first!.sessionId, 'say Hello')
	// The user still has to decide about a plan of this session. The session must stay to hear the decision.
	const ops = [{ op: 'delete_node' as const, id: 'n' }]
	const planId = proposePlan({ canvasId: 'three', sessionId: third!.sessionId, ops, summary: '' })
	const isThere = (canvasId: string) => agentManager.getActiveSession(canvasId).then((active) => !!active?.sessionId)
	await start('five')
	// `three` has been idle longest but is kept for its open plan, so `four` has to go.
	expect(await Promise.all(ids.map(isThere))).toEqual([true, true, true, false])
	await start('six')
	// `three` is still kept, and `two` has been idle longer than `one` and `five`.
	expect(await Promise.all(ids.map(isThere))).toEqual([true, false, true, false])
	rejectPlan(planId)

	const again = await start('two')
	await say(again.sessionId, 'recall')
	// The answer comes from a new process, so the agent has taken up its earlier conversation
	// again.
	expect(said(await readChat(second!.entryId)).at(-1)).toBe('You said: say Hello')
})

test('four agents work at once, however fast they are asked for, and a canvas that goes takes its agent along', async () => {
	install(['claude-agent-acp'])
	const { activeProjectId, activeCanvasId: canvasId } = await createCanvas('default-project')
	// Two starts at the same time for one canvas must share a session instead of making two.
	const [one, same] = await Promise.all([start(canvasId), start(canvasId)])
	expect(same).toEqual(one)
	// Keeps this agent busy, so that it can't be ended to make room. Three places are left for the
	// four starts below, and exactly one of them is refused.
	void say(one.sessionId, 'wait')
	const starts = await Promise.allSettled(['2', '3', '4', '5'].map((id) => start(id)))
	const refused = starts.filter(({ status }) => status === 'rejected')
	expect(refused).toMatchObject([{ reason: { message: expect.stringContaining('Maximum 4 agent sessions') } }])
	await deleteCanvas(activeProjectId, canvasId)
	// The entry disappears from the file some time after the canvas is deleted, so the test waits.
	await vi.waitFor(() => expect(readFileSync(agentSessionsFile, 'utf8')).not.toContain(canvasId), 10_000)
	expect(await start('6')).toMatchObject({ cliId: 'claude' })
})

test('a folder of the user’s own stays as it is, and has to be there', async () => {
	install(['claude-agent-acp'])
	const workspaceDir = join(userDataDir, 'not there')
	await expect(saveAgentSettings({ workspaceDir })).rejects.toThrow(
		`Workspace directory does not exist: ${workspaceDir}`,
	)
	// Now the path exists but is a file, which leads to the other refusal.
	writeFileSync(workspaceDir, '')
	await expect(saveAgentSettings({ workspaceDir })).rejects.toThrow('Workspace directory must be a folder')
})
