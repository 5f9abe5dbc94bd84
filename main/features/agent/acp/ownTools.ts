import { skillTools } from '../mcp/skills/skillTools'
import type { ToolQuestion } from '../tools/agentTool'
import { agentTools } from '../tools/agentTools'
import type { ToolCall } from './toolCalls'

interface OwnTool {
	name: string
	question?: ToolQuestion
}

const TOOLS: Record<string, OwnTool[]> = { canvas: agentTools({ hasTask: true }), skills: skillTools([]) }

/**
 * Matches titles such as "mcp__vellora-canvas__read_canvas" and "vellora-canvas_read_canvas". The call's arguments may
 * follow.
 */
const TITLE = /^(?:mcp__?)?vellora-(?<server>canvas|skills)__?(?<name>[a-z_]+)(?::?\s*\{.*\})?$/s
/** Matches titles such as "read_canvas (vellora-canvas MCP Server)". */
const SHOWN = /^(?<name>[a-z_]+) \(vellora-(?<server>canvas|skills) MCP Server\)(?::?\s*\{.*\})?$/s
/**
 * Matches call ids such as "mcp_vellora-canvas_read_canvas-1767225600000-1". They are needed because some agents put
 * only the arguments into the title.
 */
const ID = /^(?:mcp__?)?vellora-(?<server>canvas|skills)__?(?<name>[a-z_]+?)(?:-|__|_\d)/

/** Finds which of the app's own tools is called; `undefined` if the call isn't recognised as one to them. */
export function ownToolOf({ id, title = '', kind }: ToolCall): OwnTool | undefined {
	if (kind?.trim().toLowerCase() !== 'other') return undefined
	const { server = '', name } = (TITLE.exec(title) ?? SHOWN.exec(title) ?? ID.exec(id))?.groups ?? {}
	return TOOLS[server]?.find((tool) => tool.name === name)
}
