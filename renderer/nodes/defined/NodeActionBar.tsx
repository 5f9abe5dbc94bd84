/*
 * Draws a button for each action of a node: run, duplicate and delete first, then those of the
 * type's definition in their `order`, and its extension components last. Each one sits in its own
 * error boundary, because plugin code runs even while drawing, in `visible` and `disabled`. A
 * click goes through `runPluginAction` for the standard actions too.
 */
import { Copy, type LucideIcon, Play, Trash2 } from 'lucide-react'
import { getNodeUi } from '../../canvas/registry/nodeRegistry'
import type { NodeAction, NodeUiContext } from '../../contributions/nodeUi'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { runPluginAction } from '../../contributions/runPluginAction'
import { type TextKey, useLocale } from '../../core/locale'
import { Button } from '../../ui'
import { isRunning } from '../generation/runs'

const ICONS: Record<string, LucideIcon> = { run: Play, duplicate: Copy, delete: Trash2 }

const BUILTIN_NODE_ACTIONS: readonly NodeAction[] = [
	{
		id: 'run',
		label: 'canvas.run',
		icon: 'run',
		// The context is passed in at each drawing, so the button follows the node's current
		// state.
		disabled: ({ node }) => isRunning(node),
		execute: (context) => context.execute(),
	},
	{ id: 'duplicate', label: 'canvas.duplicate', icon: 'duplicate', execute: (context) => context.duplicate() },
	{ id: 'delete', label: 'canvas.delete', icon: 'delete', execute: (context) => context.delete() },
]

/** The toolbar of types that plugins define: what every node can do, then what the type adds. */
export function NodeActionBar({ context }: { context: NodeUiContext }) {
	const { actions = [], extensions = [] } = getNodeUi(context.nodeType)?.toolbar ?? {}
	// `toSorted` returns a copy, which leaves the registered definition in its order. A missing
	// `order` counts as 0, and equal ones keep their sequence: 5, none, -1 becomes -1, none, 5.
	const ordered = actions.toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0))
	return (
		<>
			{[...BUILTIN_NODE_ACTIONS, ...ordered].map((action) => (
				<PluginErrorBoundary key={action.id} source={context.nodeType} fallback={null}>
					<ActionButton action={action} context={context} />
				</PluginErrorBoundary>
			))}
			{extensions.map((Extension, index) => (
				<PluginErrorBoundary key={index} source={context.nodeType} fallback={null}>
					<Extension ctx={context} />
				</PluginErrorBoundary>
			))}
		</>
	)
}

function ActionButton({ action, context }: { action: NodeAction; context: NodeUiContext }) {
	const { t } = useLocale()
	const { icon = '', label, visible, disabled, execute } = action
	// Only a function can hide the button; any other value of `visible` has no effect.
	if (typeof visible === 'function' && !visible(context)) return null
	// An `icon` that isn't a name in `ICONS` is drawn as text, for example an emoji. The check for
	// own keys keeps inherited names from being taken for a component.
	const Icon = Object.hasOwn(ICONS, icon) ? ICONS[icon] : undefined
	// The cast is needed because a definition may give any string as its label, not only a key of
	// the dictionary.
	const text = t(label as TextKey)
	return (
		<Button
			look="quiet"
			data-tooltip={text || label}
			disabled={typeof disabled === 'function' && disabled(context) === true}
			onClick={() => void runPluginAction(() => execute(context))}
		>
			{Icon ? <Icon aria-hidden /> : icon && <span>{icon}</span>}
			{/* The dictionary has no texts for plugins, so a button without an icon shows its label as it is. */}
			{text || (icon ? '' : label)}
		</Button>
	)
}
