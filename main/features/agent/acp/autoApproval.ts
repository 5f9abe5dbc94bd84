import { relative, sep } from 'node:path'
import type { PermissionOption } from '#shared'
import { pathWithin } from './fileAccess'
import { ownToolOf } from './ownTools'
import type { ToolCall } from './toolCalls'

const CHANGES = ['edit', 'write', 'move']
const HARMLESS = ['read', 'fetch', 'think', ...CHANGES]

/** Whether the call may go ahead without asking the person, who has switched that on. */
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

/** Hidden files and folders hold what agents, editors and git run without asking: hooks, servers, tasks. */
const isRunUnasked = (path: string): boolean =>
	path.split(sep).some((name) => name.startsWith('.') || /^opencode\.jsonc?$/i.test(name))

const BY_PREFERENCE = [['allow_once'], ['allow_always'], ['reject_once', 'reject_always']]

/** What the agent is told; "always" would outlive the switch. */
export const pickAutoPermissionOption = (options: PermissionOption[]): PermissionOption | undefined =>
	BY_PREFERENCE.map((kinds) => options.find(({ kind }) => kinds.includes(kind))).find((option) => option)
