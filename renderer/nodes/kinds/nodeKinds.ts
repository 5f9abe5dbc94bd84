import type { CanvasNode, JobRecord } from '#shared'
import { mediaKindOfType } from '../../canvas/registry/nodeRegistry'
import type { Generation, NodeKind, NodeKindId } from './nodeKind'

/** Filled by `registerNodes`, and not by imports, because the records and the bodies refer to each other. */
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

/** A plugin's type that is drawn as a picture, film or sound is of that kind. Types without a kind count as `flow`. */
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
 * The kind of node that shows what a job has made. Jobs that join or cut files name the kind in their result, as
 * `mediaType`. For others the type of the job tells the kind, else the MIME type of the result.
 */
export function kindOfResult({ type, result = {} }: Pick<JobRecord, 'type' | 'result'>): NodeKind | undefined {
	const [mediaType = ''] = String(result.mimeType ?? '').split('/')
	return (
		kinds.get(String(result.mediaType)) ??
		nodeKinds().find((kind) => generationOf(kind)?.jobType === type) ??
		kinds.get(KIND_BY_MEDIA_TYPE[mediaType] ?? '')
	)
}
