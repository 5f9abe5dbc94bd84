import { create } from 'zustand'
import type { Why } from '#shared'
import type { ToastKind } from '../../ui'

export interface WorkspaceState {
	/** The active canvas is on screen and can be edited: what is changed before could be saved nowhere. */
	isOpen: boolean
	/** The canvas that is on screen, or was last. */
	canvasId?: string
	/** That it belongs to. */
	projectId?: string
	/** Its board could not be read; it is tried again. */
	hasLoadFailed: boolean
	isMinimapShown: boolean
	isPaletteOpen: boolean
	isAgentOpen: boolean
	/** It has asked something, and nobody looks. */
	isAgentWaiting?: boolean
	/** Open while it is here; a node in it is given what people pick. */
	library?: { nodeId?: string }
	/** The node whose picture is being made a style. */
	styleSourceId?: string
	/** A template is being made: of this group, or else of what is selected. */
	macroSource?: { groupId?: string }
	toast?: {
		message: string
		kind: ToastKind
		/** The reason among its words. */
		why?: Why
	}
	/** What was last said to those who hear the screen. */
	announced?: { id: number; text: string }
}

export const useWorkspace = create<WorkspaceState>()(() => ({
	isOpen: false,
	hasLoadFailed: false,
	isMinimapShown: true,
	isPaletteOpen: false,
	isAgentOpen: false,
}))

/** What is loaded and can be changed; nothing while canvases are being switched. */
export const openCanvasId = ({ isOpen, canvasId }: Pick<WorkspaceState, 'isOpen' | 'canvasId'>): string | undefined =>
	isOpen ? canvasId : undefined
