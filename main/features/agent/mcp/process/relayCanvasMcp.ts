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
		// The last answers are still on their way.
		stdin.once('end', () => socket.end())
		socket.pipe(stdout, { end: false })
	})
	// The agent has gone.
	for (const stream of [stdin, stdout]) stream.on('error', () => socket.destroy())
	socket.on('error', (error) => complain(errorText(error)))
	socket.once('end', () => socket.end())
	await new Promise((resolve) => socket.once('close', resolve))
	// An agent that reads slowly gets everything before this process ends.
	await new Promise((resolve) => (stdout.destroyed ? resolve(undefined) : stdout.write('', resolve)))
}

const complain = (what: string): void => void process.stderr.write(`vellora canvas mcp: ${what}\n`)

/** The agent's first message proves that the app has started this process. Everything else stays as it is. */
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
