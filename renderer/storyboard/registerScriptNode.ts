/*
 * Ties the `script` node type to its body and its landing, and hands `useShotFilms` to the
 * storyboard films, once its one function is called.
 */
import { registerNodeBody } from '../canvas/registry/nodeRegistry'
import { registerStoryboardFilms } from '../nodes/composite/storyboardFilms'
import { registerLanding } from '../nodes/generation/runs'
import { showParsed } from './parseRun'
import { useShotFilms } from './production/useShotFilms'
import { ScriptNodeBody } from './ScriptNodeBody'

/** Registers the script node, which holds a screenplay. */
export function registerScriptNode(): void {
	registerNodeBody('script', ScriptNodeBody)
	registerLanding('script', showParsed)
	registerStoryboardFilms(useShotFilms)
}
