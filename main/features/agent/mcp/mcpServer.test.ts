/*
 * Drives `runMcpServer` through two in-memory streams, as a client that writes JSON lines and
 * reads the answers. `connect` collects whatever the server says in `heard`, and `answerTo` waits
 * there for the message with a given id. `slowTool` keeps calls open, so that the tests can see
 * what waits, what runs and what is cancelled. The tests cover the token check, the answers of the
 * methods, the queue of calls and the end of a connection.
 */
import { PassThrough } from 'node:stream'
import { expect, test, vi } from 'vitest'
import type { McpTool } from './mcpMethods'
import { type McpServerOptions, runMcpServer } from './mcpServer'

const echo: McpTool = {
	name: 'echo',
	description: 'Says it back',
	inputSchema: { type: 'object' },
	// Returns the arguments as they arrived, so a test can see what the server made of them.
	handler: (input) => ({ text: JSON.stringify(input) }),
}

const until = <Found>(find: () => Found) => vi.waitUntil(find, 15_000)

/** Connects a client to a server and collects the server's messages. */
function connect(options: Partial<McpServerOptions> = {}) {
	const [stdin, stdout] = [new PassThrough(), new PassThrough()]
	// biome-ignore lint/suspicious/noExplicitAny: each answer has its own shape
	const heard: any[] = []
	// One chunk may hold several messages, so it is split into lines. This relies on no message
	// being spread over two chunks.
	stdout.setEncoding('utf8').on('data', (text: string) =>
		heard.push(
			...text
				.trim()
				.split('\n')
				.map((line) => JSON.parse(line)),
		),
	)
	// The options come last, so a test can replace the tools or add a token check.
	const ended = runMcpServer({ name: 'test', version: '1', tools: [echo], stdin, stdout, ...options })
	// `JSON.stringify` leaves out an `undefined` id, which turns the request into a notification
	// that expects no answer.
	const send = (method: string, params?: object, id?: number) =>
		stdin.write(`${JSON.stringify({ jsonrpc: '2.0', id, method, params })}\n`)
	const answerTo = (id: number) => until(() => heard.find((message) => message.id === id))
	return { send, heard, answerTo, stdin, stdout, ended }
}

/** A tool whose calls run until the test finishes or cancels them. */
function slowTool() {
	// A call is added when its handler starts. The length therefore tells how many calls have
	// begun, not how many were sent.
	const calls: { signal: AbortSignal; finish(): void }[] = []
	const handler: McpTool['handler'] = (_input, signal) =>
		new Promise((resolve) => {
			const finish = () => resolve({ text: 'done' })
			// A cancelled call finishes too, so that the next one can get its turn.
			signal.addEventListener('abort', finish)
			calls.push({ signal, finish })
		})
	return { calls, tool: { ...echo, name: 'slow', handler } }
}

test('clients that ask for unknown things first are served, and those without the token are not', async () => {
	const onRefused = vi.fn()
	const { send, answerTo } = connect({ authorize: ({ _token }) => _token === 'secret', onRefused })
	// An unknown method gets the ordinary error even before the greeting, and doesn't count as a
	// refusal.
	send('server/discover', {}, 0)
	expect(await answerTo(0)).toMatchObject({ error: { code: -32601, message: 'unsupported method "server/discover"' } })
	expect(onRefused).not.toHaveBeenCalled()

	const refusal = { error: { code: -32603, message: 'unauthorized: missing or invalid token' } }
	// `ping` is answered without a token.
	send('ping', undefined, 1)
	expect(await answerTo(1)).toMatchObject({ result: {} })
	send('tools/list', {}, 2)
	expect(await answerTo(2)).toMatchObject(refusal)
	send('initialize', { _token: 'guess' }, 3)
	expect(await answerTo(3)).toMatchObject(refusal)
	// The two are the list without a greeting and the greeting with the wrong token.
	expect(onRefused).toHaveBeenCalledTimes(2)

	// Here `onRefused` is only a mock and closes nothing, so the same client can try again with
	// the right token.
	send('initialize', { _token: 'secret', protocolVersion: '2024-11-05' }, 4)
	// `toEqual` also checks that resources and prompts, which this server lacks, aren't announced.
	expect((await answerTo(4)).result).toEqual({
		protocolVersion: '2024-11-05',
		capabilities: { tools: { listChanged: false } },
		serverInfo: { name: 'test', version: '1' },
	})
	send('tools/list', {}, 5)
	// The handler must not show up in the list.
	expect((await answerTo(5)).result.tools).toEqual([
		{ name: 'echo', description: 'Says it back', inputSchema: { type: 'object' } },
	])
})

test.each([
	['a call', 'tools/call', { name: 'echo', arguments: { a: 1 } }, { content: [{ type: 'text', text: '{"a":1}' }] }],
	['a list of arguments', 'tools/call', { name: 'echo', arguments: [1] }, { content: [{ type: 'text', text: '{}' }] }],
	[
		'a tool that fails',
		'tools/call',
		{ name: 'broken' },
		{ content: [{ type: 'text', text: 'tool "broken" failed: boom' }], isError: true },
	],
	['an unknown tool', 'tools/call', { name: 'x' }, { code: -32601, message: 'unknown tool "x"' }],
	['an unknown version', 'initialize', { protocolVersion: 7 }, { protocolVersion: '2025-06-18' }],
	['no resources', 'resources/list', {}, { resources: [] }],
	['an unknown resource', 'resources/read', { uri: 'x:y' }, { code: -32602, message: 'unknown resource "x:y"' }],
	[
		'a prompt without what it needs',
		'prompts/get',
		{ name: 'greet', arguments: { who: 7 } },
		{ code: -32602, message: 'prompt "greet" requires argument "who"' },
	],
	[
		'a prompt',
		'prompts/get',
		{ name: 'greet', arguments: { who: 'Mei' } },
		{ messages: [{ role: 'user', content: { type: 'text', text: 'Hello Mei' } }] },
	],
])('answers %s', async (_what, method, params, expected) => {
	const broken = { ...echo, name: 'broken', handler: () => Promise.reject(new Error('boom')) }
	const greet = {
		name: 'greet',
		arguments: [{ name: 'who', required: true }],
		// `who` is required, so the row that sends the number 7 never gets as far as this
		// function.
		get: ({ who }: Record<string, string>) => ({ messages: [{ role: 'user', content: { text: `Hello ${who}` } }] }),
	}
	const { send, answerTo } = connect({ tools: [echo, broken], prompts: [greet] })
	send(method, params, 0)
	const { result, error } = await answerTo(0)
	// A row may expect a result or an error. `toMatchObject` lets it name only the fields that
	// matter.
	expect(result ?? error).toMatchObject(expected)
})

test('calls run one after another, tell that they are not forgotten, and end when they are cancelled', async () => {
	// Only the intervals are faked. The streams and other timers go on as usual.
	vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
	const { calls, tool } = slowTool()
	const { send, heard, answerTo } = connect({ tools: [tool, echo] })
	// The token names the call, so that each progress message can be matched to it later.
	for (const id of [1, 2, 3]) send('tools/call', { name: 'slow', _meta: { progressToken: `call ${id}` } }, id)
	send('tools/call', { name: 'echo' }, 4)
	send('ping', undefined, 5)
	await answerTo(5)
	// The ping was sent last but is answered while the first call still runs. The other calls
	// haven't started.
	expect(calls).toHaveLength(1)

	vi.advanceTimersByTime(4000)
	// The ping's answer and one progress message for each of the three slow calls. The two that
	// still wait report progress as well.
	await until(() => heard.length === 4)
	expect(heard.slice(1).map(({ params }) => params)).toEqual(
		[1, 2, 3].map((id) => ({ progressToken: `call ${id}`, progress: 1 })),
	)

	// Cancels a waiting call, and the one that is running.
	for (const requestId of [2, 1]) send('notifications/cancelled', { requestId })
	// Call 2 was cancelled while it waited, so its handler never starts. The second entry is
	// therefore call 3.
	await until(() => calls.length === 2)
	expect(calls[0]!.signal.aborted).toBe(true)
	calls[1]!.finish()
	await answerTo(4)
	// Call 3 has already finished, so cancelling it must change nothing.
	send('notifications/cancelled', { requestId: 3 })
	send('ping', undefined, 6)
	// This ping was sent after the cancellation, so its answer shows that the server has read past
	// it.
	await answerTo(6)
	expect(calls[1]!.signal.aborted).toBe(false)
	// Progress messages have no id and drop out. Calls 1 and 2 are missing, because a cancelled
	// call gets no answer.
	expect(heard.flatMap(({ id }) => id ?? [])).toEqual([5, 3, 4, 6])
	vi.useRealTimers()
})

test('who has said everything still gets the last answer, and who has gone stops the work', async () => {
	const { calls, tool } = slowTool()
	const client = connect({ tools: [tool] })
	client.send('tools/call', { name: 'slow' }, 1)
	// The last line has no line break, so the server must also handle what is left when the input
	// ends.
	client.stdin.end('{"jsonrpc":"2.0","id":2,"method":"ping"}')
	await client.answerTo(2)
	calls[0]!.finish()
	await client.ended
	// The answer to call 1 came after the input had ended, and `ended` resolved only once it was
	// written.
	expect(client.heard.map(({ id }) => id)).toEqual([2, 1])

	const other = connect({ tools: [tool] })
	other.send('tools/call', { name: 'slow' }, 1)
	// Both clients use the same tool, so `calls` still holds the finished call of the first one.
	await until(() => calls.length === 2)
	// Breaks the output as if the client had gone. The running call must then be aborted, though
	// nobody cancelled it.
	other.stdout.destroy(new Error('EPIPE'))
	await until(() => calls[1]!.signal.aborted)
})
