const MCP_GROUPS = ['skills', 'canvas'] as const
export type McpGroup = (typeof MCP_GROUPS)[number]

/** The first valid group on the command line, such as `--group canvas` or `--group=canvas`. */
export function selectMcpGroup(args: string[]): McpGroup {
	const offered = args.flatMap((arg, index) =>
		arg === '--group' ? args.slice(index + 1, index + 2) : arg.startsWith('--group=') ? [arg.slice(8)] : [],
	)
	return offered.flatMap((name) => MCP_GROUPS.filter((group) => group === name))[0] ?? 'skills'
}
