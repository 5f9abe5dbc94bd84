import type { AuthState, PendingSignIn } from './account'
import type { CliStatus } from './agent/agentCli'
import type { ShotPlace } from './generation/jobs'
import type { PluginManifest } from './plugins/pluginManifest'
import type { ThemePrefs } from './theme/themePrefs'
import type { UpdateStatus } from './updateStatus'

/** The events that the main process sends to pages, each with its payload. `undefined` means that an event has none. */
export interface PushEvents {
	/** The agents' tools, and which of them were found on this computer. */
	'agent:clis-updated': CliStatus[]
	/** Another window has changed the user's settings for agents. */
	'agent:settings-changed': undefined
	'auth:changed': AuthState
	'auth:pending': PendingSignIn | null
	/** Projects or canvases have changed, or the user has opened another one. */
	'canvas:activeChanged': undefined
	/** A board was written. `savedBy` is the id of the page that has saved it. */
	'canvas:changed': { canvasId: string | null; clear?: boolean; savedBy?: string }
	/** Asks the canvas to show a node together with `others`. If the node is a storyboard, it shows the `shot`. */
	'canvas:focus-node': { nodeId: string; others?: string[]; shot?: ShotPlace }
	/** A template to insert. The canvas has to check it, because it comes from outside the app. */
	'canvas:insert-template': unknown
	/** A file was saved in the user's download folder. `path` is `undefined` if there was nothing to save. */
	'downloads:saved': { path?: string }
	/** A vendor has refused a model that was used by default, so `successor` is used from now on. */
	'jobs:modelReplaced': { nodeId?: string; provider: string; model: string; successor: string }
	/**
	 * Asks each page which files it still needs, so that these don't count as unused. Pages save their changes first. The
	 * payload is the id of the question, which the answer repeats.
	 */
	'files:asked': string
	'locale:changed': 'zh-CN' | 'en-US'
	/** Stored data of a plugin has changed. `storeId` is `default`, the name of a store, `secret:<key>` or `secret:*`. */
	'vellora:plugin:data-changed': { pluginId: string; storeId: string }
	/** Asks each window to unload the plugin with this id. The window then calls `plugins.unloaded`. */
	'vellora:plugin:disable': string
	'vellora:plugin:enable': PluginManifest
	/** Something has failed in a plugin, in any window. */
	'vellora:plugin:fault': undefined
	/**
	 * A job has failed because no account is signed in. If `providerId` is an account's id, that one must sign in again.
	 */
	'provider:needs-login': { providerId: string; jobId: string }
	'provider:sessions-changed': undefined
	/** Providers have changed, or the routes that decide which of them serves a task. */
	'providers:changed': undefined
	/** The user's buckets have changed. */
	'storage:changed': undefined
	'styles:changed': undefined
	'theme:changed': ThemePrefs
	'download-progress': { percent: number }
	'update-can-available': UpdateStatus
	'update-downloaded': undefined
	'update-error': { message: string; error: { message: string } }
}

export type PushEvent = keyof PushEvents

/** An event with its payload. */
export type Push = {
	[Event in PushEvent]: PushEvents[Event] extends undefined
		? [event: Event, payload?: undefined]
		: [event: Event, payload: PushEvents[Event]]
}[PushEvent]
