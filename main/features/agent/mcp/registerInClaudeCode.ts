import { type BigIntStats, renameSync, statSync } from 'node:fs'
import { chmod, chown, readFile, realpath, rm, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { type Fields, fieldsOf } from './mcpMethods'
import { CANVAS_MCP_NAME, canvasMcpSocketPath, canvasMcpSpec, type McpServerSpec } from './mcpServerSpecs'

const MAX_TRIES = 5
const RETRY_MS = 100

type Outcome = 'registered' | 'refreshed' | 'unchanged' | 'skipped' | 'skipped-corrupt'

interface RegisterOptions {
	configPath?: string
	entry?: McpServerSpec
}

/**
 * Adds the canvas tools to the settings of Claude Code, so that it has them wherever it is started. The app changes
 * only its own entry there, and tries again if another program changes the file at the same time.
 */
export async function registerInClaudeCode({
	configPath = join(homedir(), '.claude.json'),
	entry = canvasMcpSpec(canvasMcpSocketPath()),
}: RegisterOptions = {}): Promise<Outcome> {
	for (let tries = 1; ; tries++) {
		try {
			return await register(await realpath(configPath), entry)
		} catch (error) {
			if ((error as NodeJS.ErrnoException).code === 'ENOENT') return 'skipped'
			const isPassing = error instanceof SyntaxError || error instanceof ChangedMeanwhile
			if (isPassing && tries < MAX_TRIES) {
				await pause(RETRY_MS)
				continue
			}
			console.error('[vellora] ~/.claude.json is left alone:', error)
			return error instanceof SyntaxError ? 'skipped-corrupt' : 'skipped'
		}
	}
}

class ChangedMeanwhile extends Error {}

async function register(path: string, entry: McpServerSpec): Promise<Outcome> {
	const before = statSync(path, { bigint: true })
	const config = JSON.parse(await readFile(path, 'utf8'))
	const { mcpServers: servers = {} } = fieldsOf(config)
	if (!isRecord(config) || !isRecord(servers)) return 'skipped'
	const stored = servers[CANVAS_MCP_NAME]
	if (sameMcpEntry(stored, entry)) return 'unchanged'

	const { env, ...others } = fieldsOf(stored)
	const changed = { ...others, ...entry, env: { ...fieldsOf(env), ...entry.env } }
	const mcpServers = { ...servers, [CANVAS_MCP_NAME]: changed }
	await replace(path, `${JSON.stringify({ ...config, mcpServers }, null, 2)}\n`, before)
	return stored === undefined ? 'registered' : 'refreshed'
}

const isRecord = (value: unknown): value is Fields => value !== undefined && value === fieldsOf(value)

/** Whether the stored entry is up to date. What the user has added to it doesn't matter. */
export function sameMcpEntry(stored: unknown, { command, args, env }: McpServerSpec): boolean {
	const found = fieldsOf(stored)
	const variables = fieldsOf(found.env)
	return (
		found.command === command &&
		JSON.stringify(found.args) === JSON.stringify(args) &&
		Object.entries(env).every(([name, value]) => variables[name] === value)
	)
}

/** Replaces the file. The new one has the owner and the permissions of the old one. */
async function replace(path: string, text: string, before: BigIntStats): Promise<void> {
	const temporary = join(dirname(path), `.${basename(path)}.${process.pid}.tmp`)
	try {
		await writeFile(temporary, text, { mode: 0o600, flush: true })
		const { uid, gid } = statSync(temporary, { bigint: true })
		if (uid !== before.uid || gid !== before.gid) await chown(temporary, Number(before.uid), Number(before.gid))
		await chmod(temporary, Number(before.mode) & 0o777)
		// No `await` from here on, because another program's change in the meantime would be lost.
		const now = statSync(path, { bigint: true })
		if (now.mtimeNs !== before.mtimeNs || now.size !== before.size || now.ino !== before.ino)
			throw new ChangedMeanwhile('it keeps changing')
		renameSync(temporary, path)
	} finally {
		await rm(temporary, { force: true })
	}
}
