import type { CanvasNode, JobRecord } from '#shared'
import { mediaKindOfType } from '../../canvas/registry/nodeRegistry'
import type { Generation, NodeKind, NodeKindId } from './nodeKind'

/** Filled when the canvas starts, and not by imports, because the records and the bodies refer to each other. */
const kinds = new Map<string, NodeKind>()
const kindOfBuiltin = new Map<string, NodeKind>()

export function registerNodeKind(kind: NodeKind): void {
	kinds.set(kind.id, kind)
	for (const type of kind.types) kindOfBuiltin.set(type, kind)
}

export function nodeKind(id: NodeKindId): NodeKind {
	const kind = kinds.get(id)
	if (!kind) throw new Error(`No kind of node "${id}" is registered`)
	return kind
}

export const nodeKinds = (): NodeKind[] => [...kinds.values()]

/** The kind of a plugin's type is the one that it is drawn as. Unknown types are of the kind `flow`. */
export const kindOfType = (type: string): NodeKind =>
	kindOfBuiltin.get(type) ?? nodeKind(mediaKindOfType(type) ?? 'flow')

/** Like `kindOfType`, but nodes of some kinds count as pictures if they look like one (`canLookLikeImage`). */
export function kindOfNode(node: Pick<CanvasNode, 'type' | 'icon' | 'label' | 'data'>): NodeKind {
	const kind = kindOfType(node.type)
	return kind.canLookLikeImage && looksLikeImage(node) ? nodeKind('image') : kind
}

const looksLikeImage = ({ icon, label, data = {} }: Pick<CanvasNode, 'icon' | 'label' | 'data'>): boolean =>
	icon === 'Image' ||
	icon === 'ImageIcon' ||
	/image|picture/.test(label) ||
	Boolean(data.imageUrl) ||
	Boolean(data.aspectRatio)

/** The kind that handles the node's prompt. In the mode `ai_gen`, a prompt always writes a text. */
export const promptKindOf = (node: CanvasNode): NodeKind =>
	node.data?.mode === 'ai_gen' ? nodeKind('text') : kindOfNode(node)

export const generationOf = ({ makes }: NodeKind): Generation | undefined =>
	makes && 'order' in makes ? makes : undefined

const KIND_BY_MEDIA_TYPE: Record<string, NodeKindId> = {
	image: 'image',
	video: 'video',
	audio: 'audio',
	model: 'model3d',
}

/**
 * The kind of node that shows what a job has made. Merges can make pictures or films, so their results name the kind as
 * `mediaType`. The results of plugins' jobs are told by their MIME type.
 */
export function kindOfResult({ type, result = {} }: Pick<JobRecord, 'type' | 'result'>): NodeKind | undefined {
	const [mediaType = ''] = String(result.mimeType ?? '').split('/')
	return (
		kinds.get(String(result.mediaType)) ??
		nodeKinds().find((kind) => generationOf(kind)?.jobType === type) ??
		kinds.get(KIND_BY_MEDIA_TYPE[mediaType] ?? '')
	)
}
