import { chmod, lstat, readdir, rm } from 'node:fs/promises'
import { connect, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ToolRunner } from '../tools/toolRunner'
import { WORKSPACE_GUIDE } from '../workspace/workspaceGuide'
import { canvasMcpTools } from './canvasMcpTools'
import { fieldsOf, type McpResource } from './mcpMethods'
import { runMcpServer } from './mcpServer'
import { CANVAS_MCP_NAME, CANVAS_MCP_RUN_SOCKET, canvasMcpRunSocketPath, getCanvasMcpToken } from './mcpServerSpecs'
import { MCP_VERSION } from './process/mcpEnv'

const MAX_CLIENT_NAME = 60

export interface CanvasMcpServer {
	address: string
	/** Whether an agent has connected so far. */
	wasReached(): boolean
	/** Stops the server, and cancels the calls that still run. */
	close(): Promise<void>
}

/** Serves the canvas tools to those agents on this computer that know the token of this run of the app. */
export async function startCanvasMcpServer(
	runner: ToolRunner,
	address = canvasMcpRunSocketPath(),
): Promise<CanvasMcpServer> {
	const connections = new Set<Socket>()
	let wasReached = false

	async function serve(socket: Socket): Promise<void> {
		let clientName = ''
		connections.add(socket)
		socket.once('close', () => connections.delete(socket))
		await runMcpServer({
			name: CANVAS_MCP_NAME,
			version: MCP_VERSION,
			tools: canvasMcpTools({
				tools: runner.tools,
				run: (name, input, signal) => runner.run(name, input, signal, clientName),
			}),
			resources: [guide],
			authorize: ({ _token, clientInfo }) => {
				const { title, name } = fieldsOf(clientInfo)
				clientName = String(title || name || '').slice(0, MAX_CLIENT_NAME)
				const isOurs = _token === getCanvasMcpToken()
				wasReached ||= isOurs
				return isOurs
			},
			// Only ends this side. Destroying the connection could lose the refusal, which was written last.
			onRefused: () => socket.end(),
			stdin: socket,
			stdout: socket,
		})
		socket.end()
	}

	// `allowHalfOpen`, because a client that has closed its side still waits for the last answers.
	const server = createServer({ allowHalfOpen: true }, (socket) => void serve(socket))
	await removeDeadSocket(address)
	await new Promise<void>((resolve, reject) => {
		server.once('error', reject)
		server.listen(address, resolve)
	})
	server.on('error', (error) => console.error('[agent] the server of the canvas tools has a fault:', error))
	// Keeps other users of the computer out. Where the file system can't do that, the token does.
	if (process.platform !== 'win32') await chmod(address, 0o600).catch(() => {})

	return {
		address,
		wasReached: () => wasReached,
		async close() {
			const closed = new Promise((resolve) => server.close(resolve))
			for (const socket of connections) socket.destroy()
			await closed
		},
	}
}

const guide: McpResource = {
	uri: 'vellora://guide',
	name: 'canvas workspace guide',
	description: 'The AGENTS.md recipe seeded into the agent workspace.',
	mimeType: 'text/markdown',
	read: () => ({ text: WORKSPACE_GUIDE }),
}

/**
 * Deletes the sockets of single sessions that killed apps have left. Otherwise they would pile up, because each session
 * has an address of its own.
 */
export async function removeLeftSockets(): Promise<void> {
	if (process.platform === 'win32') return
	const names = await readdir(tmpdir()).catch(() => [])
	const left = names.filter((name) => CANVAS_MCP_RUN_SOCKET.test(name))
	await Promise.all(left.map((name) => removeDeadSocket(join(tmpdir(), name)).catch(() => {})))
}

/** Deletes the socket that a killed app has left, because it would keep a new server from using the address. */
async function removeDeadSocket(address: string): Promise<void> {
	if (process.platform === 'win32') return
	const found = await lstat(address).catch(() => undefined)
	if (found && !(found.isSocket() && (await answers(address)))) await rm(address, { force: true })
}

function answers(address: string): Promise<boolean> {
	return new Promise((resolve) => {
		const socket = connect(address)
		const settle = (isThere: boolean) => () => {
			socket.destroy()
			resolve(isThere)
		}
		socket.once('connect', settle(true))
		socket.once('error', (error: NodeJS.ErrnoException) => settle(error.code !== 'ECONNREFUSED')())
		// A server that doesn't answer in time may only be busy, so its socket stays.
		socket.setTimeout(200, settle(true))
	})
}
