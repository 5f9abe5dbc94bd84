/*
 * Puts the canvas page together and joins its parts through the workspace store. The manifest
 * supplies the switcher and names the active canvas and project, whose ids go to
 * `useDocumentLife`. The viewport holds no board logic of its own here: its events go straight to
 * the workspace actions, which change the stores. `isOpen` decides whether the board can be used,
 * and a failed load lays its message over everything.
 */
import { useLocale } from '../../core/locale'
import { Spinner } from '../../ui'
import { Minimap } from '../minimap/Minimap'
import { CanvasSwitcher } from '../switcher/CanvasSwitcher'
import { useCanvasManifest } from '../switcher/useCanvasManifest'
import { CanvasToolbar } from '../toolbar/CanvasToolbar'
import { CanvasViewport } from '../view/CanvasViewport'
import { Announcements } from './Announcements'
import { quickAddNode } from './actions/addNodes'
import { dropStylePreset } from './actions/applyStyle'
import { arrangeInsideSelected } from './actions/arrangeNodes'
import { changeNode, changeNodeInPlace, deleteNode, labelEdge } from './actions/changeBoard'
import { connectNodes } from './actions/connectNodes'
import { ungroupSelected, wrapSelected } from './actions/containers'
import { duplicateNode } from './actions/duplicateNodes'
import { endDrag, moveNode, resizeNode } from './actions/moveNodes'
import { saveGroupAsMacro, saveSelectionAsMacro, toggleLibrary } from './actions/openPanels'
import { EmptyCanvas } from './EmptyCanvas'
import { useWorkspaceSound } from './feedback'
import { useDocumentLife } from './useDocumentLife'
import { useWorkspace } from './useWorkspace'
import { usePluginAccess, useWorkspaceEvents } from './useWorkspaceEvents'
import { WorkspaceToast } from './WorkspaceToast'

/** The active canvas in the main window, with its toolbar, minimap and messages. */
export function CanvasStudio() {
	const canvases = useCanvasManifest()
	// While this is `false`, toolbar, viewport and minimap are inert, and `EmptyCanvas` is left
	// out, so that a board that isn't open yet doesn't pass for an empty one. The switcher stands
	// outside the inert part, so another canvas can still be chosen.
	const isOpen = useWorkspace((workspace) => workspace.isOpen)
	const hasLoadFailed = useWorkspace((workspace) => workspace.hasLoadFailed)
	const isMinimapShown = useWorkspace((workspace) => workspace.isMinimapShown)
	const isAgentOpen = useWorkspace((workspace) => workspace.isAgentOpen)
	useDocumentLife(canvases.activeCanvasId, canvases.activeProjectId)
	useWorkspaceSound()
	useWorkspaceEvents()
	usePluginAccess()

	// `contents` gives the wrapper no box of its own, so it carries `inert` without changing the
	// layout.
	return (
		<>
			<CanvasSwitcher {...canvases} />
			<div className="contents" inert={!isOpen}>
				<CanvasToolbar />
				<CanvasViewport
					onUpdateNodePosition={moveNode}
					onNodeDragEnd={endDrag}
					onUpdateNodeSize={resizeNode}
					onUpdateNode={changeNode}
					onUpdateNodeInPlace={changeNodeInPlace}
					onDeleteNode={deleteNode}
					onDuplicateNode={duplicateNode}
					onAddEdge={connectNodes}
					onUpdateEdge={labelEdge}
					onQuickAddNode={quickAddNode}
					onWrapGroup={() => wrapSelected('group')}
					onWrapFrame={() => wrapSelected('frame')}
					onUngroup={ungroupSelected}
					onAutoLayout={arrangeInsideSelected}
					onSaveAsMacro={saveSelectionAsMacro}
					onSaveGroupAsMacro={saveGroupAsMacro}
					onToggleAssetLibrary={toggleLibrary}
					onDropStylePreset={dropStylePreset}
				/>
				{isMinimapShown && <Minimap isMovedUp={isAgentOpen} />}
				{isOpen && <EmptyCanvas />}
			</div>
			{hasLoadFailed && <LoadFailure />}
			<WorkspaceToast />
			<Announcements />
		</>
	)
}

/**
 * The alert covers the window but lets presses through, so the switcher below it stays within
 * reach.
 */
function LoadFailure() {
	const { t } = useLocale()
	return (
		<div
			role="alert"
			className="pointer-events-none fixed inset-0 flex items-center justify-center gap-2.5 text-muted-foreground"
		>
			<Spinner />
			{t('errors.canvasLoadFailed')}
		</div>
	)
}
