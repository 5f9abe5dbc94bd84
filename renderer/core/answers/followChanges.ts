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
	'providers:changed': [providers, routes, secrets, jobs.estimateCost],
	'storage:changed': [storage.listConfigs],
	'styles:changed': [styles.list],
	'vellora:plugin:data-changed': [plugins.secretHas],
	'vellora:plugin:disable': [plugins],
	'vellora:plugin:enable': [plugins],
	'vellora:plugin:fault': [plugins],
} satisfies { [Event in PushEvent]?: readonly object[] }

/** What is on screen of it is read anew, the rest when it is next shown. */
export function askAgain(queryKey: readonly unknown[]): void {
	// An answer that is under way would be taken for a new one.
	void mainQueryClient.cancelQueries({ queryKey, type: 'active' }, { silent: true, revert: false })
	void mainQueryClient.invalidateQueries({ queryKey })
}

let followers = 0
let stops: (() => void)[] = []

/** Until the returned function is called, what is on screen is asked for again once it is outdated. */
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
