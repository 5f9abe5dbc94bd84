import { create } from 'zustand'
import type { Why } from '#shared'
import type { ToastKind } from '../../ui'

export interface WorkspaceState {
	/** The active canvas is on screen and can be edited. Changes that come earlier could not be saved. */
	isOpen: boolean
	/** The canvas that is on screen, or was last. */
	canvasId?: string
	/** The project of that canvas. */
	projectId?: string
	/** The board of the active canvas could not be read. The app goes on trying. */
	hasLoadFailed: boolean
	isMinimapShown: boolean
	isPaletteOpen: boolean
	isAgentOpen: boolean
	/** The agent has asked something while its panel is closed. The toolbar then shows a dot. */
	isAgentWaiting?: boolean
	/** Set while the library is open. The node `nodeId`, if any, gets the style that the user picks there. */
	library?: { nodeId?: string }
	/** The node whose picture is being made a style. */
	styleSourceId?: string
	/** Set while a template is being made, of this group or, without a `groupId`, of the selected nodes. */
	macroSource?: { groupId?: string }
	toast?: {
		message: string
		kind: ToastKind
		/** The reason that the message contains. */
		why?: Why
	}
	/** The last text for screen readers. */
	announced?: { id: number; text: string }
}

export const useWorkspace = create<WorkspaceState>()(() => ({
	isOpen: false,
	hasLoadFailed: false,
	isMinimapShown: true,
	isPaletteOpen: false,
	isAgentOpen: false,
}))

/** The canvas that is loaded and can be changed. `undefined` while another one is being opened. */
export const openCanvasId = ({ isOpen, canvasId }: Pick<WorkspaceState, 'isOpen' | 'canvasId'>): string | undefined =>
	isOpen ? canvasId : undefined
