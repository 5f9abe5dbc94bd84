import type { Readable, Writable } from 'node:stream'
import { errorText, fewAtOnce } from '#shared'
import { RpcError } from '../acp/acpPeer'
import { JsonLineStream } from '../acp/jsonLineStream'
import { type Fields, fieldsOf, type McpOffer, mcpMethods } from './mcpMethods'

/** How often a client hears that its call still runs. Many clients give up after a minute of silence. */
const PROGRESS_EVERY_MS = 4000
const [METHOD_NOT_FOUND, INTERNAL_ERROR] = [-32601, -32603]
const REFUSAL = { error: { code: INTERNAL_ERROR, message: 'unauthorized: missing or invalid token' } }

export interface McpServerOptions extends McpOffer {
	/** Decides by the parameters of `initialize` whether the client is served. Without this function every client is. */
	authorize?(params: Fields): boolean
	/** Called once the refusal was sent to the client. */
	onRefused?(): void
	stdin?: Readable
	stdout?: Writable
}

interface Request {
	id: string | number
	method: string
	params: Fields
}

/**
 * Serves one client of the Model Context Protocol. Its calls run one after another; those that wait can be cancelled too.
 * Resolves once the client has ended its side and has every answer.
 */
export async function runMcpServer(options: McpServerOptions): Promise<void> {
	const { stdin = process.stdin, stdout = process.stdout, authorize, onRefused } = options
	const methods = mcpMethods(options)
	const inTurn = fewAtOnce(1)
	/** Requests without an answer yet. */
	const open = new Map<unknown, AbortController>()
	let isAuthorized = !authorize

	/** Writes only while the connection is open, so a refused client gets one refusal, however much it has sent. */
	const write = (message: object) =>
		stdout.writable && stdout.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`)

	async function answer({ method, params }: Request, signal: AbortSignal): Promise<object> {
		const run = methods.get(method)
		// Clients may try methods that only other servers have. After this error they go on without them.
		if (!run) return { error: { code: METHOD_NOT_FOUND, message: `unsupported method "${method}"` } }
		if (method === 'initialize' && authorize) isAuthorized = authorize(params)
		if (!isAuthorized) return REFUSAL
		try {
			return { result: await run(params, signal) }
		} catch (error) {
			return { error: { code: error instanceof RpcError ? error.code : INTERNAL_ERROR, message: errorText(error) } }
		}
	}

	async function serve(request: Request): Promise<void> {
		const { id, params } = request
		const cancelling = new AbortController()
		const { signal } = cancelling
		open.set(id, cancelling)
		const stopTelling = tellProgress(fieldsOf(params._meta).progressToken, write)
		signal.addEventListener('abort', stopTelling)
		await inTurn(async () => {
			if (signal.aborted) return
			const reply = await answer(request, signal)
			stopTelling()
			open.delete(id)
			// A cancelled call gets no answer, because the client no longer waits for it.
			if (!signal.aborted) write({ id, ...reply })
			if (reply === REFUSAL) onRefused?.()
		})
	}

	const lines = new JsonLineStream((value) => {
		const { id, method, params } = fieldsOf(value)
		if (typeof method !== 'string') return
		if (method === 'notifications/cancelled') open.get(fieldsOf(params).requestId)?.abort()
		if (typeof id !== 'string' && typeof id !== 'number') return
		// `ping` is answered at once, even while a call runs, because it asks whether the server is alive.
		if (method === 'ping') write({ id, result: {} })
		else void serve({ id, method, params: fieldsOf(params) })
	})

	// Cancels all calls once the client has disconnected.
	const giveUp = () => {
		for (const cancelling of open.values()) cancelling.abort()
	}
	for (const event of ['error', 'close']) stdout.on(event, giveUp)
	await new Promise<void>((resolve) => {
		stdin.setEncoding('utf8')
		stdin.on('data', (chunk: string) => lines.feed(chunk))
		for (const event of ['end', 'close', 'error']) stdin.on(event, () => resolve())
	})
	lines.flush()
	// Requests run one after another, so this waits for the last of them.
	await inTurn(async () => {})
}

/** Tells the client regularly that its call still runs, until the returned function is called. */
function tellProgress(progressToken: unknown, write: (message: object) => void): () => void {
	if (typeof progressToken !== 'string' && typeof progressToken !== 'number') return () => {}
	let progress = 0
	const tell = () => write({ method: 'notifications/progress', params: { progressToken, progress: ++progress } })
	const telling = setInterval(tell, PROGRESS_EVERY_MS)
	return () => clearInterval(telling)
}
