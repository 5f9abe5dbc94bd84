/*
 * Opens and closes panels and dialogs by writing to the shared `useWorkspace` store; nothing here
 * draws them. Where a panel needs a target, such as a node or a group, one field holds both facts:
 * a value means open and undefined means closed. The macro library differs, because it gets a
 * window of its own.
 */
import { translateStored } from '../../../core/locale'
import { openWindow } from '../../../frame/windows/openWindow'
import { useCanvas } from '../../store'
import { showToast } from '../feedback'
import { useWorkspace } from '../useWorkspace'

/** Opens the library. The style that the user picks there goes to this node, whatever is selected by then. */
export const openLibraryFor = (nodeId: string): void => useWorkspace.setState({ library: { nodeId } })

export const closeLibrary = (): void => useWorkspace.setState({ library: undefined })

/**
 * The empty object opens the library for no particular node. A library that was opened for a node
 * counts as open too, so this closes it and forgets the node.
 */
export const toggleLibrary = (): void => useWorkspace.setState(({ library }) => ({ library: library ? undefined : {} }))

export const toggleMinimap = (): void =>
	useWorkspace.setState(({ isMinimapShown }) => ({ isMinimapShown: !isMinimapShown }))

export const closePalette = (): void => useWorkspace.setState({ isPaletteOpen: false })

export const togglePalette = (): void =>
	useWorkspace.setState(({ isPaletteOpen }) => ({ isPaletteOpen: !isPaletteOpen }))

export const showAgent = (): void => useWorkspace.setState({ isAgentOpen: true })

export const closeAgent = (): void => useWorkspace.setState({ isAgentOpen: false })

export const toggleAgent = (): void => useWorkspace.setState(({ isAgentOpen }) => ({ isAgentOpen: !isAgentOpen }))

export const saveAsStyle = (nodeId: string): void => useWorkspace.setState({ styleSourceId: nodeId })

export const closeStyleDialog = (): void => useWorkspace.setState({ styleSourceId: undefined })

export const openMacroLibrary = (): void => openWindow('macrolibrary')

/**
 * The empty `macroSource` means the selection, whereas `saveGroupAsMacro` puts a group id there.
 * With nothing selected the field stays as it was and a warning appears.
 */
export function saveSelectionAsMacro(): void {
	if (useCanvas.getState().selectedNodeIds.length > 0) useWorkspace.setState({ macroSource: {} })
	else showToast(translateStored('canvas.toast.selectFirst'), 'warning')
}

export const saveGroupAsMacro = (groupId: string): void => useWorkspace.setState({ macroSource: { groupId } })

export const closeMacroDialog = (): void => useWorkspace.setState({ macroSource: undefined })
