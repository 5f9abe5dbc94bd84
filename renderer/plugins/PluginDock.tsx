/*
 * Draws plugin panels in a scrolling column and plugin buttons in a toolbar below it, both inside
 * one fixed strip. The two lists come from the plugin UI registry, while two workspace flags move
 * the strip out of the way of other panels. The strip itself lets pointer events through and only
 * its direct children take them, so its empty parts don't block what lies beneath. Each panel has
 * its own error boundary, and button clicks go through `runPluginAction`. Titles, labels and icons
 * pass through `String`, so a plugin's value of another type is still shown as text.
 */
import { cn } from '#shared'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { Drawn, PluginErrorBoundary } from '../contributions/PluginErrorBoundary'
import { usePluginUi } from '../contributions/registries/pluginUiRegistry'
import { runPluginAction } from '../contributions/runPluginAction'
import { useLocale } from '../core/locale'
import { IconButton, keepPlainKeys } from '../ui'
import { pluginNameOf } from './pluginNameOf'

/** The panels and buttons of plugins, at the right edge of the canvas. */
export function PluginDock() {
	const { t } = useLocale()
	const plugins = usePluginUi()
	const panels = plugins.listPanels()
	const buttons = plugins.listToolbarButtons()
	const isMinimapShown = useWorkspace((workspace) => workspace.isMinimapShown)
	const isAgentOpen = useWorkspace((workspace) => workspace.isAgentOpen)
	// This return has to stay below the hooks, because React needs the same hook calls on every
	// render. One panel without buttons gives 1, so the strip is drawn with the panel column
	// alone.
	if (panels.length + buttons.length === 0) return null
	return (
		<aside
			className={cn(
				'pointer-events-none fixed top-4 right-4 bottom-4 z-20 flex flex-col items-end justify-end gap-3 *:pointer-events-auto',
				// Keeps clear of the minimap, or of the agent's panel with the minimap above it.
				isMinimapShown && 'bottom-[172px] max-[1199px]:bottom-[224px]',
				isAgentOpen && 'right-[404px] bottom-[76px] max-[1199px]:bottom-[76px]',
			)}
		>
			{panels.length > 0 && (
				<div className="-mx-8 -mt-4 mb-auto grid min-h-0 w-96 gap-3 overflow-y-auto px-8 pt-4 pb-8">
					{panels.map(({ id, title, render }) => (
						<section key={id} aria-label={String(title)} className="surface-floating min-w-0 rounded-2xl">
							<h2 className="truncate border-b px-3.5 py-2.5 font-medium text-muted-foreground text-xs uppercase">
								{String(title)}
							</h2>
							{/* biome-ignore lint/a11y/noStaticElementInteractions: the controls inside are the interactive ones */}
							<div className="p-3.5" onKeyDown={keepPlainKeys}>
								<PluginErrorBoundary pluginName={pluginNameOf(id)} source={id}>
									<Drawn render={render} />
								</PluginErrorBoundary>
							</div>
						</section>
					))}
				</div>
			)}
			{buttons.length > 0 && (
				<div
					role="toolbar"
					aria-label={t('settings.section.plugins')}
					className="surface-floating grid shrink-0 gap-0.5 rounded-xl p-1"
				>
					{buttons.map(({ id, label, icon, onClick }) => (
						<IconButton
							key={id}
							label={String(label || id)}
							onClick={(click) => void runPluginAction(() => onClick(click))}
						>
							<span className="max-w-7 overflow-hidden whitespace-nowrap text-base">
								{icon ? String(icon) : [...String(label ?? '')].slice(0, 2).join('') || '🔌'}
							</span>
						</IconButton>
					))}
				</div>
			)}
		</aside>
	)
}
