import { type CanvasNode, cn, nodeDisplayName } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { NodeMedia } from './NodeMedia'

/**
 * The body of a node whose type isn't registered. Its plugin may be missing, switched off, or not loaded yet. Plugins
 * load after the board.
 */
export function UnknownBody({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const plugin = useDisabledPlugin(node.type)
	return (
		<div className="flex h-full flex-col gap-2">
			<div>
				<div className="truncate font-semibold">{nodeDisplayName(node)}</div>
				<div className={cn('text-muted-foreground text-xs', !plugin && 'truncate')}>
					{plugin ? t('plugin.body.needsPlugin', { plugin }) : node.description}
				</div>
			</div>
			<div className="min-h-0 flex-1 [&>*]:max-h-full [&>*]:max-w-full [&>*]:rounded-md">
				<NodeMedia node={node} />
			</div>
		</div>
	)
}

/**
 * The name of the plugin that a node type belongs to, if the plugin is switched off, or its id if it is missing. Types
 * of plugins begin with that id.
 */
function useDisabledPlugin(type: string): string | undefined {
	const [id = '', name] = type.split(':')
	const { data: enabled } = useAnswer(queryOf(ipcClient.plugins.listEnabled))
	const { data: manifest } = useAnswer(queryOf(ipcClient.plugins.getManifest, id))
	if (!name || !enabled || manifest === undefined || enabled.some((plugin) => plugin.id === id)) return undefined
	return manifest?.name ?? id
}
