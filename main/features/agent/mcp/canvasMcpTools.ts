import type { ToolRunner } from '../tools/toolRunner'
import type { McpTool, McpToolOutput } from './mcpMethods'

/** The tools of a session, or those for agents outside the app, in the form that the MCP server needs. */
export const canvasMcpTools = (runner: ToolRunner): McpTool[] =>
	runner.tools.map(({ name, description, inputSchema, outputSchema }) => ({
		name,
		description,
		inputSchema,
		outputSchema,
		async handler(input, signal): Promise<McpToolOutput> {
			const { images, ...answer } = await runner.run(name, input, signal)
			const { ok, result } = answer
			return {
				// The pictures are sent beside the text and not repeated in it, because some clients give up on long lines.
				text: JSON.stringify(answer),
				images,
				...(ok && outputSchema && { structured: { ok, ...result } }),
				isError: !ok,
			}
		},
	}))
