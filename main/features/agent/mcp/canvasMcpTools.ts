import type { ToolRunner } from '../tools/toolRunner'
import type { McpTool, McpToolOutput } from './mcpMethods'

/** The tools of a session, or of agents outside the app, as the protocol has them. */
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
				// Pictures go beside the text: clients give up on long lines.
				text: JSON.stringify(answer),
				images,
				...(ok && outputSchema && { structured: { ok, ...result } }),
				isError: !ok,
			}
		},
	}))
