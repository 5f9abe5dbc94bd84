import { openSettings } from '../../frame/windows/openSettings'
import { openWindow } from '../../frame/windows/openWindow'
import { setToolMode } from '../store'
import { arrangeNodes } from './actions/arrangeNodes'
import { clearCanvas, deleteSelection } from './actions/changeBoard'
import { ungroupSelected, wrapSelected } from './actions/containers'
import { duplicateSelection } from './actions/duplicateNodes'
import { fitViewAndSay, resetZoom, zoomBy } from './actions/moveView'
import {
	openMacroLibrary,
	saveSelectionAsMacro,
	toggleAgent,
	toggleLibrary,
	toggleMinimap,
	togglePalette,
} from './actions/openPanels'
import { openQuickAddAtCentre } from './actions/openQuickAdd'
import { redoAndSay, undoAndSay } from './actions/undo'
import { canvasHasKeys, canvasHasUndo, isFreeEverywhere, isWriting } from './keyOwner'
import { sideChanges } from './steps'

export interface Command {
	/** The default key, which the user can replace. Empty for none. */
	key: string
	/** Whether a press of the key runs the command, and isn't meant for what has the focus at that moment. */
	when(press: KeyboardEvent): boolean
	run(): void
}

const onCanvas = (key: string, run: () => void): Command => ({ key, when: canvasHasKeys, run })

/**
 * While a dialog covers the board, undo only takes back a step that has changed something beside the board, such as a
 * storyboard, because the dialog may show that.
 */
const undoWhen =
	(which: 'last' | 'next') =>
	(press: KeyboardEvent): boolean =>
		canvasHasUndo(press) || (!isWriting(press) && sideChanges()[which] !== undefined)

/**
 * The commands of the canvas window. Keys, the toolbar, menus and the command palette name a command and read the rest
 * here. `useKeyOf` returns its present key.
 */
export const COMMANDS = {
	UNDO: { key: 'Ctrl+Z', when: undoWhen('last'), run: undoAndSay },
	REDO: { key: 'Ctrl+Y', when: undoWhen('next'), run: redoAndSay },
	DELETE_SELECTED: onCanvas('Delete', deleteSelection),
	DUPLICATE_NODE: onCanvas('Ctrl+D', duplicateSelection),
	WRAP_GROUP: onCanvas('Ctrl+G', () => wrapSelected('group')),
	WRAP_FRAME: onCanvas('Ctrl+Shift+G', () => wrapSelected('frame')),
	UNGROUP: onCanvas('Ctrl+Alt+G', ungroupSelected),
	ZOOM_IN: onCanvas('Ctrl+=', () => zoomBy(1)),
	ZOOM_OUT: onCanvas('Ctrl+-', () => zoomBy(-1)),
	RESET_ZOOM: onCanvas('Ctrl+0', resetZoom),
	FIT_VIEW: onCanvas('Shift+1', fitViewAndSay),
	PAN_MODE: onCanvas('Space', () => setToolMode('pan')),
	SET_MODE_SELECT: onCanvas('V', () => setToolMode('select')),
	SET_MODE_CONNECT: onCanvas('C', () => setToolMode('connect')),
	QUICK_ADD_NODE: onCanvas('N', openQuickAddAtCentre),
	COMMAND_PALETTE: {
		key: 'Ctrl+K',
		// A held key would open and close it all the time.
		when: (press) => !press.repeat && isFreeEverywhere(press),
		run: togglePalette,
	},
	TOGGLE_LAYERS: onCanvas('L', () => openWindow('layers')),
	TOGGLE_PLUGINS: onCanvas('P', () => openWindow('plugins')),
	AUTO_LAYOUT: onCanvas('', arrangeNodes),
	CLEAR_CANVAS: onCanvas('', () => void clearCanvas()),
	TOGGLE_MINIMAP: onCanvas('', toggleMinimap),
	TOGGLE_LIBRARY: onCanvas('', toggleLibrary),
	TOGGLE_AGENT: onCanvas('', toggleAgent),
	SAVE_MACRO: onCanvas('', saveSelectionAsMacro),
	OPEN_MACROS: onCanvas('', openMacroLibrary),
	OPEN_SHORTCUTS: onCanvas('', () => openWindow('shortcuts')),
	OPEN_RECORDS: onCanvas('', () => openWindow('records')),
	OPEN_CLOUD_ROOM: onCanvas('', () => openWindow('cloud')),
	OPEN_GENERATOR: onCanvas('', () => openWindow('aigenerator')),
	OPEN_EXPORT: onCanvas('', () => openWindow('export')),
	OPEN_SETTINGS: onCanvas('', () => openSettings()),
} satisfies Record<string, Command>

export type CommandName = keyof typeof COMMANDS
