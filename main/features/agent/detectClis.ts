/*
 * Finds out which agent programs are installed, and keeps the last list in memory for
 * `detectClis`. A first quick pass looks only for the programs. If a version is unknown or its
 * program has changed, a second pass runs the programs and publishes a fuller list. Both passes go
 * through `detectCli`, share `versions`, and end in `publish`, which stores the list before it
 * tells the listeners.
 */
import { stat } from 'node:fs/promises'
import { type CliStatus, reasonText } from '#shared'
import { runProgram } from '../../core/programs'
import { findUserProgram, forgetUserEnv, userEnv } from '../../core/userPath'
import { type AgentCliSpec, CLI_REGISTRY } from './cliRegistry'

/**
 * Ten minutes, counted from the moment the list was published.
 */
const CLI_LIST_TTL_MS = 600_000
const CLI_VERSION_TIMEOUT_MS = 2000

type Listener = (list: CliStatus[]) => void

const listeners = new Set<Listener>()
/** The version of each agent by its id. It is read again when `stamp` shows that the program has changed. */
const versions = new Map<string, { stamp: string; version?: string }>()
let published: { list: CliStatus[]; at: number } | undefined
let listing: Promise<CliStatus[]> | undefined
let probing: Promise<void> | undefined

export function onCliListUpdated(listener: Listener): () => void {
	listeners.add(listener)
	return () => void listeners.delete(listener)
}

/** Tells which agents are installed. Versions that take a moment to read follow in the next published list. */
export async function detectClis({ force = false } = {}): Promise<CliStatus[]> {
	if (force) {
		await Promise.all([listing, probing])
		versions.clear()
		// Without a published list, the caller has to wait for a new one below instead of getting
		// the old one back.
		published = undefined
		forgetUserEnv()
	}
	if (!published) return await listQuickly()
	// An old list is still returned at once. The new one reaches the listeners when it is ready.
	if (Date.now() - published.at >= CLI_LIST_TTL_MS) void listQuickly()
	return published.list
}

function listQuickly(): Promise<CliStatus[]> {
	// Callers that come while a pass runs share its promise. It is cleared even after a failure,
	// so the next call can try again.
	listing ??= Promise.all(CLI_REGISTRY.map((spec) => detectCli(spec, { probe: false })))
		.then((list) => {
			// `probeAll` has to wait for its own work first, so its list is published after the
			// quick one and not overwritten by it.
			if (list.some(({ isPending }) => isPending)) probing ??= probeAll()
			return publish(list.map(({ status }) => status))
		})
		.finally(() => {
			listing = undefined
		})
	return listing
}

async function probeAll(): Promise<void> {
	const list = await Promise.all(CLI_REGISTRY.map((spec) => detectCli(spec)))
	publish(list.map(({ status }) => status))
	probing = undefined
}

function publish(list: CliStatus[]): CliStatus[] {
	published = { list, at: Date.now() }
	for (const listener of listeners) listener(list)
	return list
}

interface Detected {
	status: CliStatus
	/** The version hasn't been read yet. */
	isPending?: boolean
}

/** Looks for one agent. `probe` also runs its program for an unknown version, which may take a moment. */
export async function detectCli(spec: AgentCliSpec, { probe = true } = {}): Promise<Detected> {
	const { id, name, bin, caveats = [], supportsSlashSkills, installHint: hint } = spec
	const common = { id, name, caveats, ...(supportsSlashSkills && { supportsSlashSkills }) }
	const path = await findUserProgram(bin)
	if (!path) {
		const failure = hint ? reasonText('cliNotFound', { bin, hint }) : reasonText('cliNotOnPath', { bin })
		return { status: { ...common, available: false, ...(hint && { installHint: hint }), reason: failure } }
	}
	if (!spec.versionArgs) return { status: { ...common, available: true } }

	const stamp = await executableStamp(path)
	// A failed reading is stored too, with no version. The program isn't run again until its stamp
	// changes or `force` clears the map.
	if (versions.get(id)?.stamp !== stamp) {
		if (!probe) return { status: { ...common, available: true }, isPending: true }
		versions.set(id, { stamp, version: await probeCliVersion(path, spec.versionArgs) })
	}
	const version = versions.get(id)?.version
	return { status: { ...common, available: true, ...(version && { version }) } }
}

async function executableStamp(path: string): Promise<string> {
	// `mtimeNs` exists only with `bigint`. It also tells apart two changes within the same
	// millisecond.
	const facts = await stat(path, { bigint: true }).catch(() => undefined)
	return facts ? `${path}@${facts.mtimeNs}:${facts.size}` : `${path}@missing`
}

async function probeCliVersion(path: string, args: string[]): Promise<string | undefined> {
	const signal = AbortSignal.timeout(CLI_VERSION_TIMEOUT_MS)
	const result = await runProgram(path, args, { env: await userEnv(), signal }).catch(() => undefined)
	// Takes the first line that isn't blank at the start: "\n1.4.0 \nbuilt today" gives "1.4.0".
	// Blank output gives `undefined`.
	return result?.output.trim().split('\n')[0]?.trim() || undefined
}
