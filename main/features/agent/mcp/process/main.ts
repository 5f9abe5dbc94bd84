import { serveSkills } from '../skills/serveSkills'
import { selectMcpGroup } from './mcpGroup'
import { relayCanvasMcp } from './relayCanvasMcp'

// A program of its own, which agents start and talk with over its standard output: nothing else may get there.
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
