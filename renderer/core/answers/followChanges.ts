import type { PushEvent } from '#shared'
import { ipcClient, pathOf } from '../ipcClient'
import { onPush } from '../pageBridge'
import { mainQueryClient } from './mainQueryClient'

const { agent, auth, canvas, jobs, plugins, providers, routes, secrets, storage, styles } = ipcClient

/** What each push event outdates: the answers of a procedure, or of a whole group. */
const OUTDATED = {
	'agent:clis-updated': [agent.clis],
	'auth:changed': [auth.getState],
	'auth:pending': [auth.getState],
	'canvas:activeChanged': [canvas.manifest],
	'provider:sessions-changed': [providers.session],
	'providers:changed': [providers, routes, secrets, jobs.estimateCost, jobs.estimateRetry],
	'storage:changed': [storage.listConfigs],
	'styles:changed': [styles.list],
	'vellora:plugin:data-changed': [plugins.secretHas],
	'vellora:plugin:disable': [plugins],
	'vellora:plugin:enable': [plugins],
	'vellora:plugin:fault': [plugins],
} satisfies { [Event in PushEvent]?: readonly object[] }

/** Marks the answers under `queryKey` as outdated. Those on screen are read again now, the others when next shown. */
export function askAgain(queryKey: readonly unknown[]): void {
	// Cancels the requests under way for what is on screen, because their answers may be from before the change.
	void mainQueryClient.cancelQueries({ queryKey, type: 'active' }, { silent: true, revert: false })
	void mainQueryClient.invalidateQueries({ queryKey })
}

let followers = 0
let stops: (() => void)[] = []

/** Reads the answers on screen again whenever a push event outdates them, until the returned function is called. */
export function followChanges(): () => void {
	if (followers++ === 0) {
		stops = Object.entries(OUTDATED).map(([event, answers]) =>
			onPush(event as PushEvent, () => {
				for (const answer of answers) askAgain(pathOf(answer))
			}),
		)
	}
	return () => {
		if (--followers === 0) for (const stop of stops) stop()
	}
}
