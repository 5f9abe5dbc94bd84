import { relative, sep } from 'node:path'
import type { PermissionOption } from '#shared'
import { pathWithin } from './fileAccess'
import { ownToolOf } from './ownTools'
import type { ToolCall } from './toolCalls'

const CHANGES = ['edit', 'write', 'move']
const HARMLESS = ['read', 'fetch', 'think', ...CHANGES]

/** Whether a tool call may run without a question while auto-approve is on. */
export async function mayApprove(call: ToolCall, workspace: string): Promise<boolean> {
	if (ownToolOf(call)) return true
	const { kind = '', paths } = call
	const does = kind.trim().toLowerCase()
	if (!HARMLESS.includes(does)) return false
	const isChange = CHANGES.includes(does)
	if (isChange && paths.length === 0) return false
	const root = await pathWithin(workspace, workspace)
	const places = await Promise.all(paths.map((path) => pathWithin(workspace, path)))
	return places.every((place) => root && place && !(isChange && isRunUnasked(relative(root, place))))
}

/**
 * Whether the file may contain commands that agents, editors or git run without asking. Hidden files may, for example
 * as git hooks or as tasks of an editor.
 */
const isRunUnasked = (path: string): boolean =>
	path.split(sep).some((name) => name.startsWith('.') || /^opencode\.jsonc?$/i.test(name))

const BY_PREFERENCE = [['allow_once'], ['allow_always'], ['reject_once', 'reject_always']]

/**
 * The answer to the agent in the user's place. `allow_once` is preferred, because "always" would still hold after
 * auto-approve is switched off.
 */
export const pickAutoPermissionOption = (options: PermissionOption[]): PermissionOption | undefined =>
	BY_PREFERENCE.map((kinds) => options.find(({ kind }) => kinds.includes(kind))).find((option) => option)
