/*
 * Draws the floating bar at the bottom of the canvas. Each button is described by a command name,
 * a text key and an icon, and `ToolButton` turns that into a label with its shortcut and a click
 * that runs the command. The pressed and disabled states come from the canvas, workspace and
 * history stores, so a command run by other means shows here too. The bar also reports its own
 * height to the page through a CSS variable, and it keeps the focus off its buttons.
 */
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
import { type TextKey, useLocale } from '../../core/locale'
import { IconButton, type IconButtonProps, ToolbarDivider } from '../../ui'
import { useHistoryStatus } from '../history/historyStatus'
import { useCanvas } from '../store'
import { redo, undo } from '../workspace/actions/undo'
import { useKeyOf } from '../workspace/commandKeys'
import { COMMANDS, type CommandName } from '../workspace/commands'
import { focusedPrompt, isTouched } from '../workspace/keyOwner'
import { useWorkspace, type WorkspaceState } from '../workspace/useWorkspace'
import { ZoomButtons } from './ZoomButtons'

/**
 * `isOn` is for tools whose pressed state can be read from the workspace. Without it the button
 * gets no pressed state, unless the caller passes one.
 */
type Tool = [command: CommandName, label: TextKey, Icon: LucideIcon, isOn?: (workspace: WorkspaceState) => boolean]

/**
 * Drawn in this order, between the minimap button and the clear button. The command doubles as the
 * React key, so a command may be listed only once.
 */
const TOOLS: Tool[] = [
	['TOGGLE_LAYERS', 'toolbar.layers.tooltip', Layers],
	['AUTO_LAYOUT', 'toolbar.autoLayout.tooltip', Workflow],
	['OPEN_MACROS', 'toolbar.macros.tooltip', Blocks],
	['TOGGLE_LIBRARY', 'toolbar.assets.tooltip', Images],
	['TOGGLE_PLUGINS', 'toolbar.plugins.tooltip', Puzzle],
	['OPEN_SHORTCUTS', 'toolbar.shortcuts.tooltip', Keyboard],
	['OPEN_EXPORT', 'toolbar.export.tooltip', Share2],
	['TOGGLE_AGENT', 'toolbar.agent.tooltip', Bot, ({ isAgentOpen }) => isAgentOpen],
	['OPEN_RECORDS', 'toolbar.records.tooltip', ReceiptText],
	['OPEN_SETTINGS', 'toolbar.settings.tooltip', Settings],
]

export function CanvasToolbar() {
	const { t } = useLocale()
	// One value decides both mode buttons, so select and pan can never appear pressed together.
	const toolMode = useCanvas((canvas) => canvas.toolMode)
	const isMinimapShown = useWorkspace((workspace) => workspace.isMinimapShown)
	const { canUndo, canRedo } = useHistoryStatus()
	return (
		<div
			role="toolbar"
			aria-label={t('toolbar.label')}
			data-canvas-toolbar
			onMouseDown={keepKeysOnCanvas}
			ref={tellHeight}
			className="surface-floating -translate-x-1/2 fixed bottom-edge left-1/2 z-30 flex w-max max-w-[calc(100%-2*var(--spacing-edge))] flex-wrap items-center justify-center gap-1 rounded-[14px] p-1.5"
		>
			<ToolButton tool={['SET_MODE_SELECT', 'toolbar.select.tooltip', MousePointer2]} pressed={toolMode === 'select'} />
			<ToolButton tool={['PAN_MODE', 'toolbar.pan.tooltip', Hand]} pressed={toolMode === 'pan'} />
			<ToolbarDivider className="h-5" />
			{/* Unlike the undo and redo keys, these buttons show no notice, because the user sees what was clicked. */}
			<ToolButton tool={['UNDO', 'toolbar.undo.tooltip', Undo2]} disabled={!canUndo} onClick={undo} />
			<ToolButton tool={['REDO', 'toolbar.redo.tooltip', Redo2]} disabled={!canRedo} onClick={redo} />
			<ToolbarDivider className="h-5" />
			<ZoomButtons />
			<ToolButton tool={['FIT_VIEW', 'toolbar.fit.tooltip', Maximize]} />
			<ToolbarDivider className="h-5" />
			<ToolButton
				tool={['TOGGLE_MINIMAP', `toolbar.minimap.${isMinimapShown ? 'hide' : 'show'}`, MapIcon]}
				pressed={isMinimapShown}
			/>
			{TOOLS.map((tool) => (
				<ToolButton key={tool[0]} tool={tool} />
			))}
			<ToolButton
				tool={['CLEAR_CANVAS', 'toolbar.clear.tooltip', Trash2]}
				className="enabled:hover:bg-destructive/15 enabled:hover:text-destructive-ink"
			/>
		</div>
	)
}

/**
 * `rest` is spread after the defaults, so what a caller passes wins. Undo and redo replace the
 * command's `run` this way, and the mode and minimap buttons set their own `pressed`.
 */
function ToolButton({ tool: [command, label, Icon, isOn], ...rest }: { tool: Tool } & Omit<IconButtonProps, 'label'>) {
	const { t } = useLocale()
	const pressed = useWorkspace((workspace) => isOn?.(workspace))
	// The command is compared first, so for other tools the selector stays false and a waiting
	// agent doesn't draw them again.
	const isWaiting = useWorkspace((workspace) => command === 'TOGGLE_AGENT' && workspace.isAgentWaiting)
	const name = t(label, { key: useKeyOf(command) })
	return (
		<IconButton
			label={isWaiting ? `${name} · ${t('agent.waits')}` : name}
			pressed={pressed}
			onClick={COMMANDS[command].run}
			{...rest}
		>
			<Icon />
			{/* At the icon's upper right corner, without room of its own. */}
			{isWaiting && <span className="-ml-2 size-2 -translate-y-2 rounded-full bg-primary" />}
		</IconButton>
	)
}

/**
 * The space left between the toolbar and what stands above it.
 */
const GAP_PX = 12

/**
 * Stores the toolbar's height in a CSS variable, so that panels above the toolbar leave room for it, even if it has two
 * lines.
 */
function tellHeight(toolbar: HTMLElement | null): (() => void) | undefined {
	// React calls this with the element after mounting. The function stands outside the component
	// so that it stays the same between renders. A new function each time would make React detach
	// and attach the observer with every render.
	if (!toolbar) return undefined
	const { style } = document.documentElement
	// The observer also fires once when observing starts, so the first height needs no call of its
	// own. A toolbar 48 px high gives the edge spacing plus 60 px.
	const observer = new ResizeObserver(() =>
		style.setProperty('--above-toolbar', `calc(var(--spacing-edge) + ${toolbar.offsetHeight + GAP_PX}px)`),
	)
	observer.observe(toolbar)
	return () => {
		observer.disconnect()
		// Otherwise the panels would keep room for a toolbar that is gone.
		style.removeProperty('--above-toolbar')
	}
}

/**
 * Keeps the focus off clicked buttons, because the next press of Space would click the button again. The canvas gets the
 * next keys, unless the user is writing a prompt.
 */
function keepKeysOnCanvas(event: MouseEvent): void {
	// Preventing the default of the mouse press stops the browser from moving the focus. The click
	// still follows.
	event.preventDefault()
	// The focus may still be on an element from before the press, which would go on receiving the
	// keys, so it is taken away.
	if (!isTouched(focusedPrompt()) && document.activeElement instanceof HTMLElement) document.activeElement.blur()
}
