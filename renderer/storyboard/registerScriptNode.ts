import { registerNodeBody } from '../canvas/registry/nodeRegistry'
import { registerLanding } from '../nodes/generation/runs'
import { showParsed } from './parseRun'
import { ScriptNodeBody } from './ScriptNodeBody'

/** The node of the canvas that holds a screenplay. */
export function registerScriptNode(): void {
	registerNodeBody('script', ScriptNodeBody)
	registerLanding('script', showParsed)
}
