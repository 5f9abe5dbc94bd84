import { panelHasKeys } from '../../ui'
import { isMacOS, keyEventToAccelerator } from '../shortcuts/accelerator'
import { DEFAULT_SHORTCUTS, type ShortcutAction } from '../shortcuts/defaultShortcuts'
import { setToolMode } from '../store'
import { deleteSelection } from './actions/changeBoard'
import { ungroupSelected, wrapSelected } from './actions/containers'
import { duplicateSelection } from './actions/duplicateNodes'
import { fitViewAndSay, resetZoom, zoomBy } from './actions/moveView'
import { openQuickAddAtCentre } from './actions/openQuickAdd'
import { redoAndSay, undoAndSay } from './actions/undo'
import { useWorkspace } from './useWorkspace'

/** What the shortcuts do. One whose window or panel does not exist yet has no line, and its key does nothing. */
const ACTIONS: Partial<Record<ShortcutAction, () => void>> = {
	UNDO: undoAndSay,
	REDO: redoAndSay,
	DELETE_SELECTED: deleteSelection,
	DUPLICATE_NODE: duplicateSelection,
	WRAP_GROUP: () => wrapSelected('group'),
	WRAP_FRAME: () => wrapSelected('frame'),
	UNGROUP: ungroupSelected,
	ZOOM_IN: () => zoomBy(1),
	ZOOM_OUT: () => zoomBy(-1),
	RESET_ZOOM: resetZoom,
	FIT_VIEW: fitViewAndSay,
	PAN_MODE: () => setToolMode('pan'),
	SET_MODE_SELECT: () => setToolMode('select'),
	SET_MODE_CONNECT: () => setToolMode('connect'),
	QUICK_ADD_NODE: openQuickAddAtCentre,
}

const TYPING = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
/** They take the keys wherever the focus is: a row that is deleted in one takes the focus along. */
const OPEN_POPUP = ':is([role="menu"], [role="dialog"], [role="alertdialog"])[data-state="open"]'

export function handleCanvasShortcut(event: KeyboardEvent): void {
	if (event.defaultPrevented || event.isComposing || !useWorkspace.getState().isOpen) return
	const target = event.target instanceof Element ? event.target : undefined
	// A field in which nothing was written yet leaves the canvas all keys that don't write.
	const isBlankField = target?.matches('[data-canvas-keys]') === true
	if ((!isBlankField && target?.closest(TYPING)) || document.querySelector(OPEN_POPUP) || panelHasKeys()) return
	const pressed = keyEventToAccelerator(event)
	if (isBlankField && pressed.length === 1) return
	if (pressed === 'Space' && target?.matches('button:focus-visible, a:focus-visible')) return

	const run = (action: ShortcutAction) => {
		const act = ACTIONS[action]
		if (!act) return
		event.preventDefault()
		act()
	}
	for (const { key, action } of DEFAULT_SHORTCUTS) {
		if (key === pressed || (action === 'DELETE_SELECTED' && pressed === 'Backspace')) run(action)
	}
	if (pressed === 'Ctrl+Shift+Z' && event.metaKey && isMacOS()) run('REDO')
}
