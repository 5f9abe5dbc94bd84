/*
 * Chooses which bars a node gets and places them above and below it. The toolbar comes from the
 * type's own component or else from `NodeActionBar`, and the items of plugins follow in either
 * case. Below the node, a prompt bar contributed by a plugin comes first, then the definition's
 * own component, then the one built from its schema. If there is none of these, nothing is drawn
 * there.
 */
import { type ReactNode, useRef, useSyncExternalStore } from 'react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import { usePlaceAbove } from '../../canvas/overlays/usePlaceAbove'
import { usePlaceBelow } from '../../canvas/overlays/usePlaceBelow'
import { getNodeDef, getNodeUi } from '../../canvas/registry/nodeRegistry'
import type { NodeBarsProps } from '../../contributions/nodeUi'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { getNodePromptBar, hasNodeUi, nodeUiChanges } from '../../contributions/registries/nodeUiContributions'
import { ContributedPromptBar } from './ContributedPromptBar'
import { ContributedTools } from './ContributedTools'
import { NodeActionBar } from './NodeActionBar'
import { hasSchemaPromptBar, SchemaPromptBar } from './SchemaPromptBar'
import { useNodeContext } from './useNodeContext'

const PROMPT_BAR_WIDTH_PX = 380

/** The toolbar and prompt bar of types without built-in ones, as the type's definition and plugins describe them. */
export function DefinedNodeBars({ node }: NodeBarsProps) {
	// Subscribing redraws the bars when plugins change what they add. As the key of the boundary
	// below, the revision also gives a failed prompt bar another try.
	const revision = useSyncExternalStore(nodeUiChanges.subscribe, nodeUiChanges.revision)
	const context = useNodeContext(node)
	const ui = getNodeUi(node.type)
	const Tools = ui?.toolbar?.component
	const Prompt = ui?.promptBar?.component
	const contributed = getNodePromptBar(node.type)
	// A type that has a definition but no `ui` still gets the standard buttons, unless plugins
	// have registered something for it. With a `ui` that brings no toolbar component, the buttons
	// are shown in any case.
	const isDefined = getNodeDef(node.type) !== undefined
	return (
		<>
			<Above node={node}>
				{Tools ? (
					<Tools ctx={context} />
				) : (
					(ui || (isDefined && !hasNodeUi(node.type))) && <NodeActionBar context={context} />
				)}
				<ContributedTools node={node} />
			</Above>
			{contributed ? (
				<PluginErrorBoundary key={revision} source={`${contributed.pluginId}:promptBar`} fallback={null}>
					<ContributedPromptBar spec={contributed.spec} node={node} />
				</PluginErrorBoundary>
			) : (
				(Prompt || hasSchemaPromptBar(node.type)) && (
					<Below node={node} width={ui?.promptBar?.width}>
						{Prompt ? <Prompt ctx={context} /> : <SchemaPromptBar context={context} />}
					</Below>
				)
			)}
		</>
	)
}

/**
 * The frame hides itself while it has no child elements, so tools that all draw nothing leave no
 * empty box behind.
 */
function Above({ node, children }: { node: CanvasNode; children: ReactNode }) {
	const place = useRef<HTMLDivElement>(null)
	usePlaceAbove(place, node.id)
	return (
		<div ref={place} className="above-node">
			<div role="toolbar" aria-label={nodeDisplayName(node)} className="node-toolbar surface-floating empty:hidden">
				<PluginErrorBoundary source={node.type}>{children}</PluginErrorBoundary>
			</div>
		</div>
	)
}

/**
 * `ContributedPromptBar` isn't wrapped in this, because it places itself and has its own frame. A
 * second wrapper would position it twice.
 */
function Below({ node, width, children }: { node: CanvasNode; width?: number; children: ReactNode }) {
	const place = useRef<HTMLDivElement>(null)
	usePlaceBelow(place, node.id)
	return (
		<div ref={place} className="below-node">
			<div className="surface-floating grid gap-2.5 rounded-2xl p-3" style={{ width: width ?? PROMPT_BAR_WIDTH_PX }}>
				<PluginErrorBoundary source={node.type}>{children}</PluginErrorBoundary>
			</div>
		</div>
	)
}
