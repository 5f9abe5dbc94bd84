/** Environment variables by which the app configures the MCP servers that agents start. */
export const CANVAS_MCP_ENV = { address: 'VELLORA_CANVAS_MCP_ADDRESS', token: 'VELLORA_CANVAS_MCP_TOKEN' } as const
export const SKILLS_MCP_ENV = { dirs: 'VELLORA_SKILL_DIRS' } as const

export const MCP_VERSION = '1.0.0'
