/*
 * Adds the toolbar items that plugins have registered for a node's type. `ContributedTools`
 * listens for changes of the registry, `Items` asks it for the items that fit the node, and
 * `ToolbarItem` draws each according to its type. Every item has an error boundary of its own, so
 * one that throws disappears without taking its neighbours along; the outer boundary catches what
 * fails while the items are being collected.
 */
import { SlidersHorizontal } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import type { NodeBarsProps, NodeUiContext } from '../../contributions/nodeUi'
import { Drawn, PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import {
	getNodeToolbarItems,
	hasNodeUi,
	type NodeToolbarItem,
	nodeUiChanges,
	readOfNode,
} from '../../contributions/registries/nodeUiContributions'
import { runPluginAction } from '../../contributions/runPluginAction'
import { Button, Popover, PopoverContent, PopoverTrigger, ToolbarDivider } from '../../ui'
import { NodeControl } from './NodeControl'
import { useNodeContext } from './useNodeContext'

/** What plugins add to the toolbar of a selected node. */
export function ContributedTools({ node }: NodeBarsProps) {
	// The revision is also the key of the boundary below. A new revision mounts a fresh boundary,
	// which drops an error caught earlier.
	const revision = useSyncExternalStore(nodeUiChanges.subscribe, nodeUiChanges.revision)
	if (!hasNodeUi(node.type)) return null
	return (
		// After an error, the tools are drawn again once plugins have changed what they add.
		<PluginErrorBoundary key={revision} fallback={null}>
			<Items node={node} />
		</PluginErrorBoundary>
	)
}

function Items({ node }: NodeBarsProps) {
	const context = useNodeContext(node)
	// An item without an id is keyed by its position, so it may be mounted anew when the items
	// before it change.
	return getNodeToolbarItems(node.type, context).map(({ item, pluginId }, index) => (
		<PluginErrorBoundary key={item.id ?? index} source={`${pluginId}:${item.id}`} fallback={null}>
			<ToolbarItem item={item} context={context} />
		</PluginErrorBoundary>
	))
}

function ToolbarItem({ item, context }: { item: NodeToolbarItem; context: NodeUiContext }) {
	switch (item.type) {
		case 'button':
			return (
				<Button
					look="quiet"
					data-tooltip={item.tooltip}
					disabled={readOfNode(item.disabled ?? false, context)}
					onClick={() => void runPluginAction(() => item.action(context))}
				>
					{item.icon && <span>{item.icon}</span>}
					{item.label}
				</Button>
			)
		case 'params':
			return (
				<Popover>
					<PopoverTrigger>
						<Button look="quiet">
							<SlidersHorizontal />
							{item.label(context)}
						</Button>
					</PopoverTrigger>
					<PopoverContent className="grid gap-3 p-3">
						{item.controls.map((control) => (
							<NodeControl key={control.key} node={context.node} control={control} />
						))}
					</PopoverContent>
				</Popover>
			)
		// The plugin's `render` is passed on as a function instead of being called while this
		// switch runs.
		case 'custom':
			return <Drawn render={() => item.render(context)} />
		// Every type without a case above ends here and is drawn as a divider.
		default:
			return <ToolbarDivider />
	}
}
