import type { CommandName } from '../../canvas/workspace/commands'
import type { TextKey } from '../../core/locale'

/** In the order of their tabs. */
export const CATEGORIES = {
	All: 'shortcuts.cat.all',
	Editing: 'shortcuts.cat.editing',
	Navigation: 'shortcuts.cat.navigation',
	Tools: 'shortcuts.cat.tools',
	View: 'shortcuts.cat.view',
} satisfies Record<string, TextKey>

export type Category = keyof typeof CATEGORIES

/** The commands that people can record a key for, in the order in which they are listed. */
export const SHORTCUTS = [
	['UNDO', 'Editing'],
	['REDO', 'Editing'],
	['DELETE_SELECTED', 'Editing'],
	['DUPLICATE_NODE', 'Editing'],
	['WRAP_GROUP', 'Editing'],
	['WRAP_FRAME', 'Editing'],
	['UNGROUP', 'Editing'],
	['ZOOM_IN', 'Navigation'],
	['ZOOM_OUT', 'Navigation'],
	['RESET_ZOOM', 'Navigation'],
	['FIT_VIEW', 'Navigation'],
	['PAN_MODE', 'Navigation'],
	['SET_MODE_SELECT', 'Tools'],
	['SET_MODE_CONNECT', 'Tools'],
	['QUICK_ADD_NODE', 'Tools'],
	['TOGGLE_LAYERS', 'View'],
	['TOGGLE_PLUGINS', 'View'],
	['COMMAND_PALETTE', 'Tools'],
] as const satisfies [CommandName, Category][]

export type ShortcutName = (typeof SHORTCUTS)[number][0]
