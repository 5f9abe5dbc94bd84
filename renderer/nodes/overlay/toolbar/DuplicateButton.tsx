/*
 * Draws the button that duplicates one node, shared by several toolbars. The shortcut it shows is
 * looked up under `DUPLICATE_NODE`, while a click calls `duplicateNode` directly.
 */
import { Copy } from 'lucide-react'
import type { CanvasNode } from '#shared'
import { duplicateNode } from '../../../canvas/workspace/actions/duplicateNodes'
import { useKeyOf } from '../../../canvas/workspace/commandKeys'
import { useLocale } from '../../../core/locale'
import { IconButton } from '../../../ui'

export function DuplicateButton({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	return (
		<IconButton
			label={t('node.overlay.duplicate.title')}
			shortcut={useKeyOf('DUPLICATE_NODE')}
			onClick={() => duplicateNode(node)}
		>
			<Copy />
		</IconButton>
	)
}
