/*
 * Answers with fixed values and the current time. It reads no canvas, project or session, so
 * success shows only that a call reached the app and its answer came back.
 */
import { defineTool, succeed } from '../agentTool'
import { number, outputOf, text } from '../schemas'

export const ping = defineTool({
	name: 'ping',
	description:
		'Health check: answers while the desktop app and this session are alive. Call it first when you are unsure whether the tools work. If it fails, no other tool works either: stop, ask the user to open the Vellora desktop app, and try again then, instead of running the rest of a plan.',
	input: {},
	outputSchema: outputOf({ server: text(), version: text(), timestamp: number('Milliseconds since 1970.') }),
	run: async () => succeed({ server: 'vellora-canvas', version: '1.0.0', timestamp: Date.now() }),
})
