/*
 * Holds the built-in keyboard shortcuts in one table, from which both the type of valid actions
 * and the list of default shortcuts are derived. A new row therefore extends both at once.
 */
import type { TextKey } from '../../app/locale'

export type ShortcutCategory = 'Editing' | 'Navigation' | 'Tools' | 'View'

export interface Shortcut {
	/**
	 * Unique within the table below.
	 */
	id: string
	/** English in every language. */
	name: string
	category: ShortcutCategory
	/** The binding, such as `Ctrl+Shift+G`. */
	key: string
	/** The binding that a reset brings back. */
	defaultKey: string
	/**
	 * Limited to the actions that occur in the table, so a misspelled one doesn't compile.
	 */
	action: ShortcutAction
}

/**
 * Keys are spelled as keyEventToAccelerator names a press: Ctrl, Alt, Shift in that order, then
 * the key in upper case. Zooming in is 'Ctrl+=' because a typed plus is named '=' and loses its
 * Shift. `as const` keeps the literal texts, and `satisfies` checks the columns without widening
 * them to string.
 */
const table = [
	['undo', 'Undo Action', 'Editing', 'Ctrl+Z', 'UNDO'],
	['redo', 'Redo Action', 'Editing', 'Ctrl+Y', 'REDO'],
	['delete', 'Delete Selected', 'Editing', 'Delete', 'DELETE_SELECTED'],
	['duplicate', 'Duplicate Selected Node', 'Editing', 'Ctrl+D', 'DUPLICATE_NODE'],
	['group_selected', 'Group Selected', 'Editing', 'Ctrl+G', 'WRAP_GROUP'],
	['frame_selected', 'Frame Selected', 'Editing', 'Ctrl+Shift+G', 'WRAP_FRAME'],
	['ungroup', 'Ungroup', 'Editing', 'Ctrl+Alt+G', 'UNGROUP'],
	['zoom_in', 'Zoom In Canvas', 'Navigation', 'Ctrl+=', 'ZOOM_IN'],
	['zoom_out', 'Zoom Out Canvas', 'Navigation', 'Ctrl+-', 'ZOOM_OUT'],
	['reset_zoom', 'Reset Zoom to 100%', 'Navigation', 'Ctrl+0', 'RESET_ZOOM'],
	['fit_view', 'Fit All Nodes in View', 'Navigation', 'Shift+1', 'FIT_VIEW'],
	['toggle_pan', 'Hold Space to Pan', 'Navigation', 'Space', 'PAN_MODE'],
	['select_tool', 'Select Tool Mode', 'Tools', 'V', 'SET_MODE_SELECT'],
	['connect_tool', 'Quick Connect Mode', 'Tools', 'C', 'SET_MODE_CONNECT'],
	['add_node', 'Quick Add Node at Center', 'Tools', 'N', 'QUICK_ADD_NODE'],
	['layer_panel', 'Toggle Layer Panel', 'View', 'L', 'TOGGLE_LAYERS'],
	['plugin_panel', 'Toggle Plugin Manager', 'View', 'P', 'TOGGLE_PLUGINS'],
	['command_palette', 'Open Command Palette', 'Tools', 'Ctrl+K', 'COMMAND_PALETTE'],
] as const satisfies [id: string, name: string, category: ShortcutCategory, key: string, action: string][]

/**
 * Index 4 is the action column, so a column inserted before it would silently change this type.
 */
export type ShortcutAction = (typeof table)[number][4]

/**
 * Key and defaultKey start out equal: undo gets 'Ctrl+Z' for both. The readonly type covers the
 * array but not the fields of its objects, so assigning to a key here would change the default for
 * every user of the list.
 */
export const DEFAULT_SHORTCUTS: readonly Shortcut[] = table.map(([id, name, category, key, action]) => ({
	id,
	name,
	category,
	key,
	defaultKey: key,
	action,
}))

/** The categories of the shortcut editor, in its order. */
export const SHORTCUT_CATEGORY_KEYS = {
	All: 'shortcuts.cat.all',
	Editing: 'shortcuts.cat.editing',
	Navigation: 'shortcuts.cat.navigation',
	Tools: 'shortcuts.cat.tools',
	View: 'shortcuts.cat.view',
} satisfies Record<'All' | ShortcutCategory, TextKey>
