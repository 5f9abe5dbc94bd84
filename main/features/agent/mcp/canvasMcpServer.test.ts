/*
 * Runs the real server on socket files in temporary folders and talks to it as a client would. The
 * tests cover who is let in, how a refusal reaches the client, and which socket files are deleted
 * or kept. `ask` holds one whole conversation, and `abandon` makes the kind of file that blocks an
 * address though nobody listens there.
 */
import { linkSync, mkdtempSync, readdirSync, statSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { basename, dirname, join } from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type AgentTool, succeed } from '../tools/agentTool'
import { removeLeftSockets, startCanvasMcpServer } from './canvasMcpServer'
import { getCanvasMcpToken } from './mcpServerSpecs'

const look: AgentTool = {
	name: 'look',
	description: 'Looks',
	inputSchema: { type: 'object', properties: {} },
	outputSchema: { type: 'object', properties: {} },
	run: async () => succeed({ seen: 1 }),
}
const picture = { mimeType: 'image/png', dataBase64: 'AAAA' }
/**
 * The server calls this `run` and not the one of `look`, so each answer carries a picture.
 */
const runner = { tools: [look], run: async () => ({ ...succeed({ seen: 1 }), images: [picture] }) }

/**
 * Every call makes a folder of its own, so the same file name never collides between tests.
 */
const newAddress = () => join(mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'mcp-')), 'a.sock')

/** Sends all requests at once, closes its side of the connection, and returns the answers. */
async function ask(address: string, ...requests: object[]) {
	// Without `allowHalfOpen`, the socket couldn't be relied on to stay open for answers once its
	// own side has ended.
	const socket = connect({ path: address, allowHalfOpen: true })
	// The position in the list becomes the id, unless a request brings its own.
	socket.end(requests.map((request, id) => `${JSON.stringify({ id, ...request })}\n`).join(''))
	// `text` waits until the server ends its side too, so a server that kept the connection open
	// would hang the test here.
	const answers = (await text(socket)).trim().split('\n')
	return answers.map((line) => JSON.parse(line))
}

test('pictures go beside the text of an answer, and strangers are turned away', async () => {
	const server = await startCanvasMcpServer(runner, newAddress())
	onTestFinished(() => server.close())
	// The mask leaves only the permission bits, because `mode` also holds the file type.
	expect(statSync(server.address).mode & 0o777).toBe(0o600)
	const call = { method: 'tools/call', params: { name: 'look' } }

	// The call is sent together with the refused greeting, to show that it can't slip through
	// behind it.
	const [refusal, ...others] = await ask(server.address, { method: 'initialize', params: {} }, call)
	expect(refusal.error.message).toBe('unauthorized: missing or invalid token')
	expect(others.filter(({ result }) => result)).toEqual([])
	expect(server.wasReached()).toBe(false)

	const hello = { method: 'initialize', params: { _token: getCanvasMcpToken() } }
	const [, { result }] = await ask(server.address, hello, call)
	// `toEqual` also proves that the picture isn't repeated in the text. The structured part is
	// there because `look` has an `outputSchema`.
	expect(result).toEqual({
		content: [
			{ type: 'text', text: '{"ok":true,"result":{"seen":1}}' },
			{ type: 'image', data: 'AAAA', mimeType: 'image/png' },
		],
		structuredContent: { ok: true, seen: 1 },
	})
	expect(server.wasReached()).toBe(true)
})

test('who is turned away hears why, though it goes on talking', async () => {
	const server = await startCanvasMcpServer(runner, newAddress())
	onTestFinished(() => server.close())
	const socket = connect({ path: server.address, allowHalfOpen: true })
	socket.write(`${JSON.stringify({ id: 0, method: 'initialize' })}\n`)
	// Gives the server time to refuse and to end its side before the next request arrives.
	await pause(200)
	socket.end(`${JSON.stringify({ id: 1, method: 'tools/list' })}\n`)
	// The whole text is parsed as one JSON value, so a second answer would fail the test as well.
	expect(JSON.parse(await text(socket))).toMatchObject({
		id: 0,
		error: { message: expect.stringContaining('unauthorized') },
	})
})

/** Leaves a socket file without a server, as a killed app does. */
async function abandon(address: string): Promise<void> {
	// The helper's first socket lies in another folder, so it can't appear in the listing of the
	// folder under test.
	const other = newAddress()
	const killed = createServer()
	await new Promise<void>((resolve) => killed.listen(other, resolve))
	// Closing the server deletes the socket's first name. The second one stays.
	linkSync(other, address)
	// From now on the file at `address` is still a socket, but connections to it are refused.
	await new Promise((resolve) => killed.close(resolve))
}

test('what the agents of a killed app had for themselves is cleared away, and nothing else', async () => {
	const folder = dirname(newAddress())
	// `tmpdir()` reads this variable at each call, so it must be set before the server chooses its
	// address and before the cleanup looks for files.
	vi.stubEnv('TMPDIR', folder)
	onTestFinished(() => void vi.unstubAllEnvs())
	for (const name of ['vellora-canvas-0123abcd-567.sock', 'other.sock']) await abandon(join(folder, name))
	// Without an address the server takes one for this run. Its name fits the cleanup's pattern
	// too, but it stays because the server answers.
	const server = await startCanvasMcpServer(runner)
	onTestFinished(() => server.close())
	await removeLeftSockets()
	expect(readdirSync(folder).sort()).toEqual(['other.sock', basename(server.address)])
})

test('the place of a killed app is taken over, that of a running one is not', async () => {
	const address = newAddress()
	await abandon(address)
	const server = await startCanvasMcpServer(runner, address)
	onTestFinished(() => server.close())
	// The second start finds a server that answers, so it leaves the file alone and `listen`
	// fails.
	await expect(startCanvasMcpServer(runner, address)).rejects.toThrow('EADDRINUSE')
	// The failed start must not have harmed the first server.
	expect(await ask(address, { method: 'ping' })).toHaveLength(1)
})
