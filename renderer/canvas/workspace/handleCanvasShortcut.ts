import { pluginUiRegistry } from '../../contributions/registries/pluginUiRegistry'
import { runPluginAction } from '../../contributions/runPluginAction'
import { isMacOS, keyEventToAccelerator } from '../shortcuts/accelerator'
import { keysInForce } from './commandKeys'
import { COMMANDS, type CommandName } from './commands'
import { canvasHasKeys } from './keyOwner'
import { useWorkspace } from './useWorkspace'

/** The command of a second key, such as Backspace for Delete. It only counts if the key belongs to no other command. */
function secondKey(event: KeyboardEvent, pressed: string): CommandName | undefined {
	if (pressed === 'Backspace') return 'DELETE_SELECTED'
	return pressed === 'Ctrl+Shift+Z' && event.metaKey && isMacOS() ? 'REDO' : undefined
}

export function handleCanvasShortcut(event: KeyboardEvent): void {
	if (event.defaultPrevented || event.isComposing || !useWorkspace.getState().isOpen) return
	const pressed = keyEventToAccelerator(event)
	// An empty `pressed` would match all commands that have no key.
	if (!pressed) return
	const named = keysInForce().flatMap(([name, key]) => (key === pressed ? name : []))
	const second = named.length === 0 ? secondKey(event, pressed) : undefined
	// Asks `when` of all commands before the first one runs, because a command may open something that takes the focus.
	const meant = [...named, ...(second ? [second] : [])].filter((name) => COMMANDS[name].when(event))
	if (meant.length > 0) event.preventDefault()
	for (const name of meant) COMMANDS[name].run()
	if (named.length === 0 && !second) runPluginShortcut(event, pressed)
}

/** Runs the shortcut of a plugin. Only called for keys that no command of the app uses. */
function runPluginShortcut(event: KeyboardEvent, pressed: string): void {
	const shortcut = pluginUiRegistry.listShortcuts().find(({ key }) => key === pressed)
	if (!shortcut || !canvasHasKeys(event)) return
	event.preventDefault()
	void runPluginAction(() => shortcut.action())
}
