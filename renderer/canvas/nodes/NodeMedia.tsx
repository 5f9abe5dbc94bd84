import type { CanvasNode } from '#shared'
import { thumbnailUrl } from '../../core/thumbnailUrl'

/** The picture or film of a node, for places where the node's own body isn't drawn. */
export function NodeMedia({ node }: { node: CanvasNode }) {
	const { imageUrl, videoUrl, posterUrl } = (node.data ?? {}) as Record<string, string | undefined>
	const picture = imageUrl || posterUrl
	if (picture) return <img src={thumbnailUrl(picture, node.width)} alt="" draggable={false} />
	// Without a poster, the film's first frame is shown.
	return videoUrl ? <video src={videoUrl} preload="metadata" muted /> : null
}
