/*
 * Connects two named channels of the shell to a tree of procedures. An incoming frame passes the
 * same stages in each case: `contextOf` accepts or refuses the sender, `findProcedure` follows the
 * path, and the procedure runs if its kind fits the channel. Calls and one-way messages also have
 * their values checked by `parseInput`. Failures of an invoke reject its promise, while the
 * message channel has no reply and so logs or ignores them. Open subscriptions share one map, from
 * which each removes itself when it ends.
 */
import type { Subscription } from 'rxjs'
import { reason } from '#shared'
import { IpcError, isMissingSinceUpdate, toIpcError } from '../core/errors'
import { isAppUrl } from '../core/windowManager'
import type { Sender, Shell } from '../shell'
import type { CallContext, Procedure, ProcedureTree } from './procedures'

type Frame =
	| { payload: 'invoke' | 'send'; args: [path: string[], values: unknown[]] }
	| { payload: 'subscribe'; args: [path: string[], subscriptionId: string] }
	| { payload: 'unsubscribe'; args: [subscriptionId: string] }

/**
 * Runs for each call and message before anything in the frame is used. It refuses a sender by
 * throwing.
 */
export type ContextMaker = (sender: Sender) => CallContext

/** Checks the page that has sent the call, even if its window shows another page by now. */
export const createRouterContext: ContextMaker = (sender) => {
	assertTrustedSender(sender)
	return { senderId: sender.pageId, gone: sender.gone }
}

export function assertTrustedSender({ pageId, url }: Pick<Sender, 'pageId' | 'url'>): void {
	// A page id of 0 counts as no window, so it is refused even with a valid address.
	if (!pageId) throw new IpcError('SENDER_NOT_TRUSTED', 'Sender window not found', { senderId: pageId })
	if (!isAppUrl(url)) throw new IpcError('SENDER_NOT_TRUSTED', 'Sender origin is not trusted', { url })
}

/** Lets pages call the procedures in `tree`. The returned function ends that, and every subscription. */
export function registerRouter(
	tree: ProcedureTree,
	contextOf: ContextMaker,
	{ invokeHandlers, sendHandlers }: Pick<Shell['documents'], 'invokeHandlers' | 'sendHandlers'>,
): () => void {
	const subscriptions = new Map<string, Subscription>()

	const invoke = async (sender: Sender, frame: unknown): Promise<unknown> => {
		const context = contextOf(sender)
		const [path, values] = (frame as Frame).args as [string[], unknown[]]
		const procedure = findProcedure(tree, path)
		if (procedure?.kind !== 'invoke')
			throw new IpcError('NOT_FOUND', `No procedure answers "${[path].flat().join('.')}"`)
		const parsed = parseInput(procedure.schema, values)
		if (!parsed.success) throw new IpcError('VALIDATION_FAILED', reason('invalidInput'), parsed.issues)
		try {
			// The `await` matters: without it, a rejected promise would leave the `try` block
			// before `catch` could convert the error.
			return await procedure.handle(parsed.values, context)
		} catch (error) {
			throw isMissingSinceUpdate(error) ? toIpcError(error) : error
		}
	}

	const send = (context: CallContext, path: string[], values: unknown[]): void => {
		const procedure = findProcedure(tree, path)
		// Unlike `invoke`, nobody waits for an answer, so an unknown path or a procedure of
		// another kind is dropped silently.
		if (procedure?.kind !== 'send') return
		const parsed = parseInput(procedure.schema, values)
		if (parsed.success) procedure.handle(parsed.values, context)
	}

	const subscribe = (sender: Sender, context: CallContext, path: string[], id: string): void => {
		const procedure = findProcedure(tree, path)
		// A signal that has already aborted never fires again, so a stream opened now would miss
		// its end. Ids share one map for all pages: a second subscription with an id in use is
		// ignored.
		if (procedure?.kind !== 'subscription' || sender.gone.aborted || subscriptions.has(id)) return
		const subscription = procedure.source(context).subscribe({
			// The id lets the page match a value to its subscription. Only values are pushed, not
			// the end of the stream or its error.
			next: (value) => sender.push('ipc:message', { payload: 'subscription', args: [id, value] }),
			error: (error) => console.error(`[ipc] the stream ${path.join('.')} failed:`, error),
		})
		const end = () => subscription.unsubscribe()
		sender.gone.addEventListener('abort', end, { once: true })
		subscriptions.set(id, subscription)
		// This comes last, because the function runs at once if the stream has already ended.
		subscription.add(() => {
			sender.gone.removeEventListener('abort', end)
			subscriptions.delete(id)
		})
	}

	const hearMessage = (sender: Sender, value: unknown): void => {
		try {
			const frame = value as Frame
			const context = contextOf(sender)
			if (frame.payload === 'send') send(context, ...frame.args)
			else if (frame.payload === 'subscribe') subscribe(sender, context, ...frame.args)
			else if (frame.payload === 'unsubscribe') subscriptions.get(frame.args[0])?.unsubscribe()
		} catch (error) {
			console.warn('[ipc] a message was refused:', error)
		}
	}

	invokeHandlers.set('ipc:invoke', invoke)
	sendHandlers.set('ipc:message', hearMessage)
	return () => {
		invokeHandlers.delete('ipc:invoke')
		sendHandlers.delete('ipc:message')
		// Each `unsubscribe` deletes its own entry during this loop, which a `Map` iterator
		// allows.
		for (const subscription of subscriptions.values()) subscription.unsubscribe()
	}
}

function findProcedure(tree: ProcedureTree, path: string[]): Procedure | undefined {
	let found: ProcedureTree | Procedure | undefined = tree
	// `flat` makes a bare string work like a path of one name: `'ask'` and `['ask']` both become
	// `['ask']`.
	for (const name of [path].flat()) {
		// `Object.hasOwn` keeps inherited names such as `constructor` from being found. A path
		// that goes on after a procedure also ends here.
		if (!found || isProcedure(found) || !Object.hasOwn(found, name)) return undefined
		found = found[name]
	}
	return found && isProcedure(found) ? found : undefined
}

/**
 * A group may even have a member called `kind`, because that member is an object and not a string.
 */
const isProcedure = (value: ProcedureTree | Procedure): value is Procedure => typeof value.kind === 'string'

type Parsed = { success: true; values: unknown[] } | { success: false; issues: unknown }

function parseInput(schema: (Procedure & { kind: 'invoke' })['schema'], values: unknown[]): Parsed {
	if (!schema) return { success: true, values: Array.isArray(values) ? values : [] }
	// With a schema, only the first value counts and any others are dropped. If `values` isn't an
	// array, the schema judges `undefined`.
	const result = schema.safeParse(Array.isArray(values) ? values[0] : undefined)
	return result.success ? { success: true, values: [result.data] } : { success: false, issues: result.error.issues }
}
