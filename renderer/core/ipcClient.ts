/*
 * Builds a client whose property names are only recorded until a call at the end turns them into a
 * message on the page's channels. The last name picks the way of sending, and the names before it
 * form the path. Subscriptions share one incoming channel and are told apart by an id made here.
 * The channels are looked up at each call, so the client can be created, and its paths read, where
 * no bridge exists.
 */
import { newUuid } from '#shared'
import type { ClientOf } from '../../main/ipc/procedures'
import type { IpcRouter } from '../../main/ipcRouter'
import { rememberReasonAndThrow } from './heardReasons'
import type { BridgeChannels, PushListener } from './pageBridge'

export type IpcClient = ClientOf<IpcRouter>

type Method = (channels: BridgeChannels, path: string[], args: unknown[]) => unknown

const methods: Record<string, Method> = {
	// The handler throws the error again after noting its reason, so callers still have to handle
	// the rejection.
	invoke: (channels, path, args) =>
		channels.invoke('ipc:invoke', { payload: 'invoke', args: [path, args] }).catch(rememberReasonAndThrow),
	emit: (channels, path, args) => channels.send('ipc:message', { payload: 'send', args: [path, args] }),
	get: (channels, path) => channels.sendSync('ipc:get', { payload: 'get', args: [path] }),
	subscribe: (channels, path, [listener]) => subscribe(channels, path, listener as (value: unknown) => void),
}

/**
 * A symbol can't clash with a procedure's name, because each string name just makes the path
 * longer.
 */
const PATH = Symbol('path')

/** Turns `client.themes.setPrefs.invoke(prefs)` into a message to the main process. Only the final call sends it. */
export function createIpcClient(channels: () => BridgeChannels): IpcClient {
	const pathProxy = (names: string[]): unknown =>
		new Proxy(() => {}, {
			// Any string counts as a name, even `then`, so a part of the client must not be
			// awaited or returned from an async function before its final call.
			get: (_target, name) =>
				typeof name === 'string' ? pathProxy([...names, name]) : name === PATH ? names : undefined,
			apply: (_target, _this, args: unknown[]) => {
				const name = names.at(-1) ?? ''
				// Without `hasOwn`, inherited names such as `toString` would be taken for methods.
				const method = Object.hasOwn(methods, name) ? methods[name] : undefined
				if (!method) throw new Error(`Unknown method: ${name}`)
				// For `client.jobs.get.invoke('a')`, `names` is `['jobs', 'get', 'invoke']`:
				// `invoke` is the method, `['jobs', 'get']` the path and `['a']` the arguments.
				return method(channels(), names.slice(0, -1), args)
			},
		})
	return pathProxy([]) as IpcClient
}

/** The names that lead to a procedure, or to a group of them: `['jobs', 'get']` for `ipcClient.jobs.get`. */
export const pathOf = (procedures: object): string[] => (procedures as { [PATH]: string[] })[PATH]

function subscribe(channels: BridgeChannels, path: string[], listener: (value: unknown) => void): () => void {
	const subscribeId = newUuid().replaceAll('-', '')
	channels.send('ipc:message', { payload: 'subscribe', args: [path, subscribeId] })
	// Hears the frames of all subscriptions on this channel, so it passes on only those with its
	// own id.
	const heard: PushListener = (_event, payload) => {
		const frame = payload as { payload: string; args: [string, unknown] }
		if (frame.payload === 'subscription' && frame.args[0] === subscribeId) listener(frame.args[1])
	}
	channels.on('ipc:message', heard)
	return () => {
		// Needs the same function that was given to `on`, which is why `heard` is kept in a
		// constant.
		channels.removeListener('ipc:message', heard)
		channels.send('ipc:message', { payload: 'unsubscribe', args: [subscribeId] })
	}
}

export const ipcClient = createIpcClient(() => {
	// Thrown during the call itself, not as a rejected promise, so a `.catch` on the result
	// doesn't see it.
	if (!globalThis.pageBridge) throw new Error('This page runs outside the app')
	return globalThis.pageBridge.channels
})
