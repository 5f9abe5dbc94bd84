import { serveSkills } from '../skills/serveSkills'
import { selectMcpGroup } from './mcpGroup'
import { relayCanvasMcp } from './relayCanvasMcp'

// Agents read the standard output of this program as messages, so logs go to the standard error.
console.log = console.info = console.debug = console.error

const work = selectMcpGroup(process.argv.slice(2)) === 'canvas' ? relayCanvasMcp : serveSkills
work().then(
	() => process.exit(0),
	(error) => {
		process.stderr.write(`vellora mcp server failed: ${(error as Error | undefined)?.stack ?? error}\n`, () =>
			process.exit(1),
		)
	},
)
