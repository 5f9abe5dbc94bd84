import type { CanvasNode } from '#shared'
import { thumbnailUrl } from '../../core/thumbnailUrl'

/** What a node shows of its picture or film where its own body doesn't. */
export function NodeMedia({ node }: { node: CanvasNode }) {
	const { imageUrl, videoUrl, posterUrl } = (node.data ?? {}) as Record<string, string | undefined>
	const picture = imageUrl || posterUrl
	if (picture) return <img src={thumbnailUrl(picture, node.width)} alt="" draggable={false} />
	// Its first frame stands for a poster.
	return videoUrl ? <video src={videoUrl} preload="metadata" muted /> : null
}
