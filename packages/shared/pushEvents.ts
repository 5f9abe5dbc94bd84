import type { AuthState, PendingSignIn } from './account'
import type { CliStatus } from './agent/agentCli'
import type { ShotPlace } from './generation/jobs'
import type { PluginManifest } from './plugins/pluginManifest'
import type { ThemePrefs } from './theme/themePrefs'
import type { UpdateStatus } from './updateStatus'

/**
 * What the main process tells pages without being asked, each event with its payload. `undefined` says that it has
 * none, `unknown` that no feature sends it yet: who does names the type here.
 */
export interface PushEvents {
	/** What was found of the agents' tools. */
	'agent:clis-updated': CliStatus[]
	/** Another window has changed what people chose for their agents. */
	'agent:settings-changed': undefined
	'auth:changed': AuthState
	'auth:pending': PendingSignIn | null
	/** Projects or canvases have changed, or other ones are open. */
	'canvas:activeChanged': undefined
	/** A board was written, by the page that calls itself `savedBy`. */
	'canvas:changed': { canvasId: string | null; clear?: boolean; savedBy?: string }
	/** Nodes that came with it are shown together. It may be a storyboard, and a shot is to be shown in it. */
	'canvas:focus-node': { nodeId: string; others?: string[]; shot?: ShotPlace }
	/** Comes from outside the app, so the canvas checks it. */
	'canvas:insert-template': unknown
	/** A file lies in the user's download folder now; none, when there was nothing to save. */
	'downloads:saved': { path?: string }
	/** Nobody had chosen the model, and its vendor has it no more: from now on another one serves. */
	'jobs:modelReplaced': { nodeId?: string; provider: string; model: string; successor: string }
	/** Files may be deleted: each page saves, and tells which ones it holds, with this name of the question. */
	'files:asked': string
	'locale:changed': 'zh-CN' | 'en-US'
	/** Something that a plugin keeps has changed: `default`, the name of a store, `secret:<key>` or `secret:*`. */
	'vellora:plugin:data-changed': { pluginId: string; storeId: string }
	/** The plugin is to be unloaded; each window says `plugins.unloaded` then. */
	'vellora:plugin:disable': string
	'vellora:plugin:enable': PluginManifest
	/** Something has failed in a plugin, in whatever window. */
	'vellora:plugin:fault': undefined
	/** The job has failed for want of an account. `providerId` may be an account's id: that one has to be signed in anew. */
	'provider:needs-login': { providerId: string; jobId: string }
	'provider:sessions-changed': undefined
	/** Providers have changed, or who serves which task. */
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

/** An event with what it carries. */
export type Push = {
	[Event in PushEvent]: PushEvents[Event] extends undefined
		? [event: Event, payload?: undefined]
		: [event: Event, payload: PushEvents[Event]]
}[PushEvent]
