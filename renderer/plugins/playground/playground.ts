import { create } from 'zustand'
import { errorText, type PluginManifest } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { readStoredLocale, translateStored } from '../../core/locale'
import { readableUrl } from '../../core/pageBridge'
import { parseJson } from '../../core/pageStorage'
import { type PluginState, pluginManager } from '../host/PluginManager'
import { PLAYGROUND_TEMPLATES } from './templates'

const FIRST_NAME = 'My Hot Automator'
/** The description of every plugin from the playground, by which such plugins are recognised. */
const DESCRIPTION = 'Hot Playground dev plugin'

interface Draft {
	name: string
	code: string
}

export type PlaygroundStatus =
	| { is: 'idle' | 'running' }
	| { is: 'success'; at: number; durationMs: number }
	| { is: 'error'; at: number; message: string }

interface Playground extends Draft {
	status: PlaygroundStatus
	/**
	 * The ids under which this playground has saved plugins. Such a plugin is replaced without a warning if it is only
	 * tried out, or has the same name.
	 */
	ownIds: string[]
}

const KEPT = 'vellora:playground'

/** The draft is kept until the window is closed, even if its code blocks the page and a new page is loaded. */
const kept = Object(parseJson(sessionStorage.getItem(KEPT))) as Partial<Draft & Pick<Playground, 'ownIds'>>
export const usePlayground = create<Playground>()(() => ({
	name: FIRST_NAME,
	code: PLAYGROUND_TEMPLATES[0].code(readStoredLocale()),
	ownIds: [],
	...kept,
	status: { is: 'idle' },
}))
usePlayground.subscribe(({ name, code, ownIds }) =>
	sessionStorage.setItem(KEPT, JSON.stringify({ name, code, ownIds })),
)

/**
 * The name and the code that the playground tried to run last. After a reload of the page they are the stored ones, so
 * that code which has blocked the page isn't run again automatically.
 */
let tried: Partial<Draft> = kept
let running: { id: string; isKept: boolean } | undefined

/**
 * Whether the name or the code differs from `tried`. Unchanged code isn't run again automatically, because it may add a
 * node each time, or have blocked the window.
 */
export function hasChanged(): boolean {
	const { name, code } = usePlayground.getState()
	return name !== tried.name || code !== tried.code
}

export function playgroundSlug(name: string): string {
	const slug = name
		.trim()
		.toLowerCase()
		.replace(/[^a-z\d]+/g, '-')
		.replace(/^-|-$/g, '')
	return slug.slice(0, 40) || 'playground-plugin'
}

let saving = Promise.resolve(false)
/** The save that is still waiting for the current one. It will store the code as it is by then. */
let next: Promise<boolean> | undefined
let isToBeKept = false
/**
 * The name under which the user last clicked “Hot Reload” or “Save Plugin”. `assertMayReplace` throws for any other
 * name, because an automatic reload alone must not replace another plugin.
 */
let savedByHand: string | undefined
/** The name of the plugin that the last warning was about. If the user saves again, that plugin may be replaced. */
let warnedOf: string | undefined
let stopWaiting = () => {}

/**
 * Saves the code as a plugin and runs it in every window until the app ends, or with `keep` also at each later start.
 * Saves run one after another. Fulfilled with `true` if the code runs.
 */
export function savePlayground({ keep = false, byItself = false } = {}): Promise<boolean> {
	isToBeKept ||= keep
	if (!byItself) savedByHand = usePlayground.getState().name
	next ??= saving.then(() => {
		next = undefined
		saving = save()
		return saving
	})
	stopWaiting()
	return next
}

async function save(): Promise<boolean> {
	const isKept = isToBeKept
	isToBeKept = false
	if (!usePlayground.getState().name.trim()) return false
	const startedAt = performance.now()
	const tell = (status: PlaygroundStatus) => usePlayground.setState({ status })
	tell({ is: 'running' })
	try {
		const name = await findOwnName()
		const { code } = usePlayground.getState()
		tried = { name, code }
		const id = playgroundSlug(name)
		const former = running
		if (former && former.id !== id && !former.isKept) await ipcClient.plugins.disable.invoke(former.id)
		await ipcClient.plugins.disable.invoke(id)
		running = { id, isKept: false }
		const plugin = { id, name: name.trim(), description: DESCRIPTION, code }
		const { manifest } = await ipcClient.plugins.saveDevPlugin.invoke(plugin)
		const { lastError } = (await untilStarted(id, manifest.version)) ?? {}
		if (next) {
			isToBeKept ||= isKept
			return false
		}
		if (lastError) throw new Error(lastError)
		if (isKept) await ipcClient.plugins.enable.invoke(id)
		running = { id, isKept }
		tell({ is: 'success', at: Date.now(), durationMs: Math.round(performance.now() - startedAt) })
		return true
	} catch (error) {
		tell({ is: 'error', at: Date.now(), message: errorText(error) })
		return false
	}
}

/**
 * Returns the name to save under. If `FIRST_NAME` is taken, a number is added. If any other name is taken,
 * `assertMayReplace` throws unless that plugin may be replaced.
 */
async function findOwnName(): Promise<string> {
	const { name, ownIds } = usePlayground.getState()
	let own = name
	if (name === FIRST_NAME) {
		for (let count = 2; await findOther(own); count++) own = `${FIRST_NAME} ${count}`
	} else {
		const other = await findOther(name)
		if (other) assertMayReplace(other, name)
	}
	usePlayground.setState((now) => ({
		ownIds: [...new Set([...ownIds, playgroundSlug(own)])],
		// The user may have typed another name meanwhile, which then stays.
		...(now.name === name && { name: own }),
	}))
	return own
}

/**
 * Throws unless the user has clicked a button to save, and `other` was made in the playground. If `other` has another
 * name, the last warning must have named it too.
 */
function assertMayReplace({ name: other, description }: PluginManifest, name: string): void {
	const isFromHere = description === DESCRIPTION
	const isKnown = other === name.trim() || other === warnedOf
	if (isFromHere && isKnown && name === savedByHand) return
	savedByHand = undefined
	if (!isFromHere) throw new Error(translateStored('playground.nameTaken', { name: name.trim() }))
	warnedOf = other
	throw new Error(translateStored('playground.replaces', { name: other }))
}

/** The earlier plugin that would be lost if one with this name were saved. `null` if there is none worth keeping. */
async function findOther(name: string): Promise<PluginManifest | null> {
	const id = playgroundSlug(name)
	const other = await ipcClient.plugins.getManifest.invoke(id)
	if (!other) return null
	const enabled = await ipcClient.plugins.listEnabled.invoke()
	const atWork = enabled.find((plugin) => plugin.id === id)
	const isOwn = usePlayground.getState().ownIds.includes(id)
	if (isOwn && (atWork?.isTrial || other.name === name.trim())) return null
	const isKept = atWork && !atWork.isTrial
	return isKept || !(await isMereTemplate(id)) ? other : null
}

/**
 * Whether the plugin's code contains an unchanged template. Such a plugin may be replaced, because opening the
 * playground already saves one.
 */
async function isMereTemplate(id: string): Promise<boolean> {
	const response = await fetch(readableUrl(`vellora-plugin://${id}/main.js?at=${Date.now()}`)).catch(() => undefined)
	const source = response?.ok ? await response.text() : ''
	const codes = PLAYGROUND_TEMPLATES.flatMap(({ code }) => [code('zh-CN'), code('en-US')])
	return codes.some((code) => source.includes(`\n${code}\n`))
}

/** Waits until the plugin runs or has failed in this page. `undefined` if newer code is waiting to be saved. */
function untilStarted(id: string, version: string): Promise<PluginState | undefined> {
	return new Promise((resolve) => {
		const end = (state?: PluginState) => {
			unsubscribe()
			resolve(state)
		}
		const look = () => {
			const state = pluginManager.getState(id)
			if (next) end()
			else if (state.manifest?.version === version && (state.loaded || state.lastError)) end(state)
		}
		const unsubscribe = pluginManager.subscribe(look)
		stopWaiting = end
		look()
	})
}
