import {
	Blocks,
	Bot,
	Hand,
	Images,
	Keyboard,
	Layers,
	type LucideIcon,
	Map as MapIcon,
	Maximize,
	MousePointer2,
	Puzzle,
	ReceiptText,
	Redo2,
	Settings,
	Share2,
	Trash2,
	Undo2,
	Workflow,
} from 'lucide-react'
import type { MouseEvent } from 'react'
import { type TextKey, useLocale } from '../../app/locale'
import { IconButton, ToolbarDivider } from '../../ui'
import { useHistoryStatus } from '../history/historyStatus'
import { setToolMode, type ToolMode, useCanvas } from '../store'
import { ZoomButtons } from './ZoomButtons'

/** What the buttons do. A button without a handler is not shown: it arrives together with what it opens. */
export interface CanvasToolbarProps {
	onUndo(): void
	onRedo(): void
	onFitView(): void
	onAutoLayout(): void
	onClearCanvas(): void
	showMinimap: boolean
	onToggleMinimap(): void
	onToggleLayers?(): void
	onToggleMacroLibrary?(): void
	onToggleAssetLibrary?(): void
	onTogglePlugins?(): void
	onToggleShortcuts?(): void
	onToggleExport?(): void
	onToggleAgent?(): void
	isAgentOpen?: boolean
	onToggleRecords?(): void
	onToggleSettings?(): void
}

type Tool = [label: TextKey, Icon: LucideIcon, onClick: (() => void) | undefined, isOn?: boolean]

const MODES: [mode: ToolMode, label: TextKey, Icon: LucideIcon][] = [
	['select', 'toolbar.select.tooltip', MousePointer2],
	['pan', 'toolbar.pan.tooltip', Hand],
]

export function CanvasToolbar(props: CanvasToolbarProps) {
	const { t } = useLocale()
	const toolMode = useCanvas((canvas) => canvas.toolMode)
	const { canUndo, canRedo } = useHistoryStatus()
	const tools: Tool[] = [
		[`toolbar.minimap.${props.showMinimap ? 'hide' : 'show'}`, MapIcon, props.onToggleMinimap, props.showMinimap],
		['toolbar.layers.tooltip', Layers, props.onToggleLayers],
		['toolbar.autoLayout.tooltip', Workflow, props.onAutoLayout],
		['toolbar.macros.tooltip', Blocks, props.onToggleMacroLibrary],
		['toolbar.assets.tooltip', Images, props.onToggleAssetLibrary],
		['toolbar.plugins.tooltip', Puzzle, props.onTogglePlugins],
		['toolbar.shortcuts.tooltip', Keyboard, props.onToggleShortcuts],
		['toolbar.export.tooltip', Share2, props.onToggleExport],
		['toolbar.agent.tooltip', Bot, props.onToggleAgent, props.isAgentOpen],
		['toolbar.records.tooltip', ReceiptText, props.onToggleRecords],
		['toolbar.settings.tooltip', Settings, props.onToggleSettings],
	]
	return (
		<div
			role="toolbar"
			data-canvas-toolbar
			onMouseDown={keepKeysOnCanvas}
			className="surface-floating -translate-x-1/2 fixed bottom-5 left-1/2 z-30 flex items-center gap-1 rounded-2xl p-1.5"
		>
			{MODES.map(([mode, label, Icon]) => (
				<IconButton key={mode} label={t(label)} pressed={toolMode === mode} onClick={() => setToolMode(mode)}>
					<Icon />
				</IconButton>
			))}
			<ToolbarDivider className="h-5" />
			<IconButton label={t('toolbar.undo.tooltip')} disabled={!canUndo} onClick={props.onUndo}>
				<Undo2 />
			</IconButton>
			<IconButton label={t('toolbar.redo.tooltip')} disabled={!canRedo} onClick={props.onRedo}>
				<Redo2 />
			</IconButton>
			<ToolbarDivider className="h-5" />
			<ZoomButtons />
			<IconButton label={t('toolbar.fit.tooltip')} onClick={props.onFitView}>
				<Maximize />
			</IconButton>
			<ToolbarDivider className="h-5" />
			{tools.map(
				([label, Icon, onClick, isOn]) =>
					onClick && (
						<IconButton key={label} label={t(label)} pressed={isOn} onClick={onClick}>
							<Icon />
						</IconButton>
					),
			)}
			<IconButton
				label={t('toolbar.clear.tooltip')}
				onClick={props.onClearCanvas}
				className="enabled:hover:bg-destructive/15 enabled:hover:text-destructive-ink"
			>
				<Trash2 />
			</IconButton>
		</div>
	)
}

/** A clicked button would take the focus, and the next press of Space would click it again. */
function keepKeysOnCanvas(event: MouseEvent): void {
	event.preventDefault()
	if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}
