/*
 * Speaks the Agent Client Protocol over its standard input and output and carries out the lines of
 * each prompt through the table `DEEDS`. Starting or loading a session connects the tools of the
 * app and fills `memory`; the prompt handler then gives each deed the means to write to the chat
 * and to ask the app for things. Two files in the folder from the command line connect it to the
 * tests: `behaviour.json` tells it how to act, and `memory.json` carries conversations from one
 * process to the next.
 */
import { spawn } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Readable, Writable } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'
import { agent, methods, ndJsonStream, RequestError } from '@agentclientprotocol/sdk'
import { Client } from '@modelcontextprotocol/sdk/client/index.js'
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js'

/**
 * The stand-in for a coding agent. `installAgent.ts` describes its commands and options. It refuses messages that don't
 * follow the protocol.
 */
const folder = process.argv[2]
const read = (name, otherwise) => {
	const path = join(folder, name)
	return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : otherwise
}
/**
 * Read anew at each use, so a test can change the behaviour while the agent runs.
 */
const behaviour = () => read('behaviour.json', {})

// Standard output carries the protocol, so other text has to go to the error stream.
console.error(behaviour().complaint ?? 'stand-in agent at work')
if (behaviour().diesAtStart) process.exit(3)

/** The user's messages by session. Like real agents, this one stores them when it ends. */
const memory = {}
let isEnding = false
async function end() {
	// A signal and a closed connection can both lead here, and the first one does the work.
	if (isEnding) return
	isEnding = true
	// An agent that is killed within this time loses its conversations.
	await pause(200)
	// Conversations of other processes stay in the file. For the same id, the one from this
	// process wins.
	writeFileSync(join(folder, 'memory.json'), JSON.stringify({ ...read('memory.json', {}), ...memory }))
	process.exit(0)
}
process.on('SIGTERM', end)

/**
 * Each prompt puts its own function here. Before the first prompt, a cancellation does nothing.
 */
let interrupt = () => {}
const models = { current: 'small' }
/**
 * Built at each call, so that the answer names the model that is current at that moment.
 */
const configOptions = () => [
	{
		id: 'model',
		name: 'Model',
		category: 'model',
		type: 'select',
		currentValue: models.current,
		options: [
			{ group: 'quick', name: 'Quick', options: [{ value: 'small', name: 'Small' }] },
			{ group: 'clever', name: 'Clever', options: [{ value: 'large[1m]', name: 'Large' }] },
		],
	},
]

/** The connections to tools by the names of their servers. They are started with each conversation. */
const servers = new Map()
function connectTools(mcpServers) {
	if (behaviour().leavesToolsOut) return
	for (const { name, command, args, env } of mcpServers) {
		// The protocol lists variables as pairs, and the transport wants an object: `{ name: 'A',
		// value: '1' }` becomes `{ A: '1' }`.
		const variables = Object.fromEntries(env.map((variable) => [variable.name, variable.value]))
		const client = new Client({ name: 'stand-in', version: '1' })
		// The promise is stored without waiting for it, so a slow tool server doesn't hold up the
		// session. The `call` deed waits for it.
		const connected = client.connect(new StdioClientTransport({ command, args, env: variables })).then(() => client)
		// Without a handler, a failed connection would end the process. Whoever awaits the stored
		// promise still gets the error.
		connected.catch(() => {})
		servers.set(name, connected)
	}
}

function assertSignedIn(when) {
	if (behaviour().signedOut === when) throw RequestError.authRequired()
}

const OPTIONS = [
	{ optionId: 'always', name: 'Always allow', kind: 'allow_always' },
	{ optionId: 'once', name: 'Allow', kind: 'allow_once' },
	{ optionId: 'no', name: 'Reject', kind: 'reject_once' },
]
/**
 * For `ping`, the first gives the title `mcp__vellora-canvas__ping`. The last names the tool in
 * the id of the call and shows the input as the title.
 */
const NAMING = {
	claude: (name) => ({ title: `mcp__vellora-canvas__${name}` }),
	opencode: (name) => ({ title: `vellora-canvas_${name}` }),
	gemini: (name, input) => ({ toolCallId: `mcp_vellora-canvas_${name}-${Date.now()}-1`, title: JSON.stringify(input) }),
}

/**
 * The real node ids by temporary id, from the last plan that returned some.
 */
let proposed = {}
/**
 * Lines put off with `later`, until a prompt begins with the text below.
 */
const plans = []
const WAKING = '[Vellora System Notification]'

const DEEDS = {
	say: (words, { tell }) => tell('agent_message_chunk', words),
	think: (words, { tell }) => tell('agent_thought_chunk', words),
	// `stream 200` sends 200 pieces with 5 milliseconds after each, so it takes at least a second.
	async stream(count, { tell }) {
		for (let piece = 1; piece <= Number(count); piece++) {
			await tell('agent_message_chunk', `Piece ${piece} of a long answer. `)
			await pause(5)
		}
	},
	/** `ask edit notes.txt` */
	async ask(words, { client, sessionId, tell, update }) {
		const [kind, path] = words.split(' ')
		const toolCallId = `call-${Date.now()}`
		await update({ sessionUpdate: 'tool_call', toolCallId, title: `${kind} ${path}`, kind, locations: [{ path }] })
		const request = { sessionId, toolCall: { toolCallId }, options: OPTIONS }
		const { outcome } = await client.request(methods.client.session.requestPermission, request)
		// A cancelled request has no option, so it counts as a failure, as does an explicit no.
		const isDone = outcome.outcome === 'selected' && outcome.optionId !== 'no'
		await update({ sessionUpdate: 'tool_call_update', toolCallId, status: isDone ? 'completed' : 'failed' })
		await tell('agent_message_chunk', `answer: ${outcome.optionId ?? outcome.outcome}`)
	},
	async read(path, { client, sessionId, tell }) {
		const { content } = await client.request(methods.client.fs.readTextFile, { sessionId, path })
		await tell('agent_message_chunk', content)
	},
	async write(words, { client, sessionId, tell }) {
		const [path, ...content] = words.split(' ')
		await client.request(methods.client.fs.writeTextFile, { sessionId, path, content: content.join(' ') })
		await tell('agent_message_chunk', `written: ${path}`)
	},
	async run(words, { client, sessionId, tell }) {
		const [command, ...args] = words.split(' ')
		const terminal = await client.createTerminal({ sessionId, command, args })
		const { exitCode } = await terminal.waitForExit()
		// Read after the exit, so that the output is complete, and before the release, which gives
		// the terminal up.
		const { output } = await terminal.currentOutput()
		await terminal.release()
		await tell('agent_message_chunk', `exit ${exitCode}: ${output}`)
	},
	/** `call read_node {"node": "$cat"}`. `$cat` stands for the id that the last plan has given to the node "cat". */
	async call(words, { client: app, sessionId, tell, update }) {
		// The ids are filled in first, so they also work inside the JSON. Splitting and joining at
		// the same space leaves the JSON as it was, and a tool without input gets `{}`.
		const [name, ...rest] = words.replace(/\$(\w+)/g, (_, tempId) => proposed[tempId]).split(' ')
		const input = JSON.parse(rest.join(' ') || '{}')
		const client = await servers.get('vellora-canvas')
		const { asksAs } = behaviour()
		// The naming comes last so that it can replace the title, and for Gemini the id too.
		// Without `asksAs` it adds nothing.
		const toolCall = { toolCallId: `call-${Date.now()}`, title: name, kind: 'other', ...NAMING[asksAs]?.(name, input) }
		// Taken from the finished object, because later updates must carry the id that was
		// announced.
		const { toolCallId } = toolCall
		await update({ sessionUpdate: 'tool_call', ...toolCall, status: 'in_progress' })
		if (asksAs) {
			const request = { sessionId, toolCall, options: OPTIONS }
			const { outcome } = await app.request(methods.client.session.requestPermission, request)
			// Just the one-time permission goes on to the tool. Any other outcome is reported in
			// the chat.
			if (outcome.optionId !== 'once') return tell('agent_message_chunk', `not allowed: ${name}`)
		}
		const { content, isError } = await client.callTool({ name, arguments: input })
		await update({ sessionUpdate: 'tool_call_update', toolCallId, status: isError ? 'failed' : 'completed' })
		await tell('agent_message_chunk', content[0].text)
		// An answer with `{"result":{"tempIds":{"cat":"n1"}}}` makes `$cat` mean `n1` from now on.
		// An answer without ids, such as a refusal, keeps the earlier ones.
		if (name === 'propose_canvas_ops') proposed = JSON.parse(content[0].text).result?.tempIds ?? proposed
	},
	/** `later say Hello` is done when the app wakes the agent. */
	later: (line) => void plans.push(line),
	env: (name, { tell }) => tell('agent_message_chunk', `${name}=${process.env[name] ?? ''}`),
	/** Starts a process that doesn't end with the agent. */
	async help(_, { tell }) {
		// The shell ignores the TERM signal, so asking it politely to stop has no effect. Both
		// process ids go to the chat, where a test can read them.
		const helper = spawn('sh', ['-c', 'trap "" TERM; while :; do sleep 1; done'], { stdio: 'ignore' })
		await tell('agent_message_chunk', `pids ${process.pid} ${helper.pid}`)
	},
	// The current prompt is added when its turn ends, so it isn't in the list yet.
	recall: (_, { tell, sessionId }) => tell('agent_message_chunk', `You said: ${memory[sessionId].join(' | ')}`),
	// Resolves when the turn is cancelled, and until then keeps it open.
	wait: (_, { interrupted }) => interrupted,
	fail(why) {
		throw new Error(why)
	},
	// Leaves without `end`, so the conversations of this process aren't stored.
	die: () => process.exit(7),
}

const open = (sessionId) => ({ sessionId, configOptions: configOptions() })

const connection = agent({ name: 'stand-in' })
	.onRequest(methods.agent.initialize, () => ({
		protocolVersion: 1,
		agentCapabilities: { loadSession: true, promptCapabilities: { image: true, embeddedContext: true } },
	}))
	.onRequest(methods.agent.session.new, ({ params: { mcpServers } }) => {
		assertSignedIn('start')
		connectTools(mcpServers)
		const sessionId = `talk-${Date.now()}`
		memory[sessionId] = []
		return open(sessionId)
	})
	.onRequest(methods.agent.session.load, async ({ params: { sessionId, mcpServers }, client }) => {
		// A conversation that this process already knows is newer than the one in the file.
		memory[sessionId] ??= read('memory.json', {})[sessionId]
		if (!memory[sessionId] || behaviour().forgets) throw RequestError.resourceNotFound(sessionId)
		connectTools(mcpServers)
		// The messages are replayed one by one before the request is answered, so the app has the
		// history when loading is done.
		for (const text of memory[sessionId]) {
			const content = { type: 'text', text }
			await client.notify(methods.client.session.update, {
				sessionId,
				update: { sessionUpdate: 'user_message_chunk', content },
			})
		}
		return { configOptions: configOptions() }
	})
	.onRequest(methods.agent.session.setConfigOption, ({ params: { value } }) => {
		if (value === 'gone') throw RequestError.invalidParams()
		models.current = value
		return { configOptions: configOptions() }
	})
	.onNotification(methods.agent.session.cancel, () => interrupt())
	.onRequest(methods.agent.session.prompt, async ({ params: { sessionId, prompt }, client }) => {
		assertSignedIn('prompt')
		// The first block is the text with the commands. Later blocks are attachments, and one
		// without text is shown by its type, such as `[image]`.
		const [text = '', ...files] = prompt.map((block) => block.text ?? `[${block.type}]`)
		let isInterrupted = false
		const interrupted = new Promise((resolve) => {
			interrupt = () => {
				isInterrupted = true
				resolve()
			}
		})
		const update = (update) => client.notify(methods.client.session.update, { sessionId, update })
		const tell = (sessionUpdate, text) => update({ sessionUpdate, content: { type: 'text', text } })
		const means = { client, sessionId, interrupted, update, tell }
		// Real agents repeat the user's message too.
		await tell('user_message_chunk', text)
		// `splice` empties the list before the loop starts. A line that begins with a second
		// `later` is therefore added to the empty list and waits for the next wake.
		for (const line of text.startsWith(WAKING) ? plans.splice(0) : text.split('\n')) {
			const [deed, ...words] = line.split(' ')
			// Lines that aren't commands are skipped, as is the rest of the prompt once the user
			// has interrupted it.
			if (!Object.hasOwn(DEEDS, deed) || isInterrupted) continue
			try {
				await DEEDS[deed](words.join(' '), means)
			} catch (error) {
				// `fail` is meant to break the whole turn. Other errors become a message, and the
				// next line is still done.
				if (deed === 'fail') throw error
				await tell('agent_message_chunk', `refused: ${error.message} (${error.code})`)
			}
		}
		if (files.length > 0) await tell('agent_message_chunk', `files: ${files.join(' ')}`)
		// A turn that fails doesn't get here, so its message isn't remembered.
		memory[sessionId].push(text)
		return { stopReason: isInterrupted ? 'cancelled' : 'end_turn' }
	})
	.connect(ndJsonStream(Writable.toWeb(process.stdout), Readable.toWeb(process.stdin)))

// When the app closes the connection without a signal, the conversations are stored all the same.
connection.closed.then(end)
