import type { ChildProcess } from 'node:child_process'
import { errorText, Failure, reason, type Why, whyOf, withDetail } from '#shared'
import { JsonLineStream } from './jsonLineStream'

/** An error of the JSON-RPC protocol, sent to the other side or received from it. */
export class RpcError extends Failure {
	constructor(
		readonly code: number | string | undefined,
		why: Why,
	) {
		super(why)
	}
}

const JSON_RPC_ERRORS = { methodNotFound: -32601, internalError: -32603 }

interface Message {
	id?: unknown
	method?: unknown
	params?: unknown
	result?: unknown
	error?: { code?: number | string; message?: string; data?: { details?: unknown } | null } | null
}

interface Pending {
	resolve(result: unknown): void
	reject(error: Error): void
}

// biome-ignore lint/suspicious/noExplicitAny: each method has its own parameters, which the other side may get wrong
type Handler = (params: any) => unknown

/** Speaks JSON-RPC with a program over its standard input and output. */
export class AcpPeer {
	readonly #pending = new Map<unknown, Pending>()
	readonly #requestHandlers = new Map<string, Handler>()
	readonly #notificationHandlers = new Map<string, Handler>()
	#nextId = 1
	#failure?: Error

	constructor(
		readonly child: ChildProcess,
		/** Called once, with what ended the conversation. */
		readonly onEnd: (failure: Error) => void,
	) {
		const lines = new JsonLineStream((message) => this.#dispatch(message))
		child.stdout?.setEncoding('utf8')
		child.stdout?.on('data', (chunk: string) => lines.feed(chunk))
		child.stdout?.once('end', () => lines.flush())
		child.once('error', (error) => this.fail(new Failure(reason('agentProcessFailed', { cause: whyOf(error) }))))
		// Listens for `close` instead of `exit`, because the last messages may arrive after the program's exit.
		child.once('close', (code, signal) => {
			const failure = signal ? reason('agentKilled', { signal }) : reason('agentExited', { code: code ?? 'unknown' })
			this.fail(new Failure(failure))
		})
	}

	onRequest(method: string, handler: Handler): void {
		this.#requestHandlers.set(method, handler)
	}

	onNotification(method: string, handler: Handler): void {
		this.#notificationHandlers.set(method, handler)
	}

	/** Waits for the answer without a limit, unless `timeoutMs` is given. */
	request(method: string, params: unknown, timeoutMs?: number): Promise<unknown> {
		return new Promise((resolve, reject) => {
			if (this.#failure) return reject(new Failure(reason('agentDisconnected')))
			const id = this.#nextId++
			this.#pending.set(id, { resolve, reject })
			this.#write({ id, method, params })
			if (timeoutMs === undefined) return
			const late = () => reject(new Failure(reason('agentTimedOut', { step: method, count: timeoutMs })))
			setTimeout(late, timeoutMs).unref()
		})
	}

	notify(method: string, params: unknown): void {
		if (!this.#failure) this.#write({ method, params })
	}

	/** Ends the conversation, and rejects all requests that still wait for an answer. */
	fail(failure: Error): void {
		if (this.#failure) return
		this.#failure = failure
		for (const { reject } of this.#pending.values()) reject(failure)
		this.#pending.clear()
		this.onEnd(failure)
	}

	#write(message: object): void {
		// Writing to a program that has ended fails silently, because its `close` event already reports the end.
		this.child.stdin?.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`)
	}

	#dispatch(value: unknown): void {
		if (typeof value !== 'object' || value === null) return
		const { id, method, params, result, error } = value as Message
		if (typeof method === 'string') {
			if (id === undefined) this.#notificationHandlers.get(method)?.(params)
			else void this.#answer(id, method, params)
			return
		}
		const pending = this.#pending.get(id)
		this.#pending.delete(id)
		if (error) pending?.reject(toRpcError(error))
		else pending?.resolve(result)
	}

	async #answer(id: unknown, method: string, params: unknown): Promise<void> {
		try {
			const handler = this.#requestHandlers.get(method)
			if (!handler) throw new RpcError(JSON_RPC_ERRORS.methodNotFound, `method not handled: ${method}`)
			const result = await handler(params)
			this.#write({ id, result: result ?? null })
		} catch (thrown) {
			const code = thrown instanceof RpcError ? thrown.code : JSON_RPC_ERRORS.internalError
			this.#write({ id, error: { code, message: errorText(thrown) } })
		}
	}
}

/** Adds the details to the message, because many agents say no more than "Internal error" in the message itself. */
function toRpcError({ code, message, data }: NonNullable<Message['error']>): RpcError {
	const details = typeof data?.details === 'string' ? data.details : undefined
	return new RpcError(code, withDetail(message || reason('agentError'), details))
}
