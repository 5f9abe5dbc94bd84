/*
 * Shows a node without its body: either its picture or film with the name, or an icon with the
 * name, type and description. Any one of three media URLs in the node's data leads to the first
 * form. The card is memoised on the node object, so a changed node has to arrive as a new object
 * to be drawn again.
 */
import { memo } from 'react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import { useLocale } from '../../core/locale'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { typeLabel } from '../registry/typeNames'
import { NodeMedia } from './NodeMedia'
import { nodeIcon } from './nodeIcon'

/** What a node shows in the middle range of zoom: its picture, or its name and kind. */
export const NodeCard = memo(function NodeCard({ node }: { node: CanvasNode }) {
	const { locale } = useLocale()
	const { imageUrl, videoUrl, posterUrl } = (node.data ?? {}) as Record<string, string | undefined>
	if (imageUrl || videoUrl || posterUrl) {
		// A picture takes precedence over a film. A film counts as one even when `NodeMedia` shows
		// its poster, because the class depends on the video and the lack of an image.
		return (
			<div className={videoUrl && !imageUrl ? 'node-box node-media node-film' : 'node-box node-media'}>
				<NodeMedia node={node} />
				<div className="node-media-label node-sized-name">
					<div className="node-media-name">{nodeDisplayName(node)}</div>
				</div>
			</div>
		)
	}
	// The icon's background appends `20` as the alpha part of a hex colour: `#336699` becomes
	// `#33669920`, about 13% opaque. That works only with colours of six hex digits.
	const color = node.color || DEFAULT_NODE_COLOR
	const Icon = nodeIcon(node)
	return (
		<div className="node-box node-summary node-sized-name">
			<div className="node-summary-face">
				<div className="node-summary-icon" style={{ color, backgroundColor: `${color}20` }}>
					<Icon />
				</div>
				<div className="node-summary-texts">
					<div className="node-summary-name">{nodeDisplayName(node)}</div>
					<div className="node-summary-detail font-mono">{typeLabel(node.type, locale)}</div>
					{node.description && <div className="node-summary-detail">{node.description}</div>}
				</div>
			</div>
		</div>
	)
})
