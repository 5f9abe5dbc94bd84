import { connect } from 'node:net'
import { errorText } from '#shared'
import { CANVAS_MCP_ENV } from './mcpEnv'

/** Connects an agent with the running app, which has the canvas tools. Resolves when the conversation has ended. */
export async function relayCanvasMcp({ stdin, stdout, env } = process): Promise<void> {
	const address = env[CANVAS_MCP_ENV.address]
	const token = env[CANVAS_MCP_ENV.token]
	if (!address) return complain(`no ${CANVAS_MCP_ENV.address} in env — serving no tools`)

	const socket = connect({ path: address, allowHalfOpen: true })
	let text = ''
	stdin.setEncoding('utf8')
	socket.once('connect', () => {
		stdin.on('data', (chunk: string) => {
			const lines = chunk.split('\n')
			lines[0] = text + lines[0]
			text = lines.pop()!
			for (const line of lines) socket.write(`${injectInitializeToken(line, token)}\n`)
		})
		// Only closes this side, because the last answers are still on their way.
		stdin.once('end', () => socket.end())
		socket.pipe(stdout, { end: false })
	})
	// Errors of these streams mean that the agent has ended.
	for (const stream of [stdin, stdout]) stream.on('error', () => socket.destroy())
	socket.on('error', (error) => complain(errorText(error)))
	socket.once('end', () => socket.end())
	await new Promise((resolve) => socket.once('close', resolve))
	// Waits until everything is written, because this process ends afterwards and the agent may read slowly.
	await new Promise((resolve) => (stdout.destroyed ? resolve(undefined) : stdout.write('', resolve)))
}

const complain = (what: string): void => void process.stderr.write(`vellora canvas mcp: ${what}\n`)

/** Adds the token to the agent's first message, as proof that the app has given the agent access. */
export function injectInitializeToken(line: string, token?: string): string {
	if (!token || !line.includes('initialize')) return line
	try {
		const message = JSON.parse(line)
		if (message.method !== 'initialize' || typeof message.params !== 'object' || !message.params) return line
		return JSON.stringify({ ...message, params: { ...message.params, _token: token } })
	} catch {
		return line
	}
}
