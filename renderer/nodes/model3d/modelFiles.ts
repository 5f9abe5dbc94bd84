import type { NodeData } from '#shared'
import { translateStored } from '../../core/locale'
import { settledData } from '../assets/mediaFiles'
import { acceptedTypeOf, uploadFileAsAsset } from '../assets/uploadFileAsAsset'
import type { GenerationResult } from '../generation/results'
import type { NodeFiles } from '../kinds/nodeKind'
import { withData } from '../nodeFields'

/** How an uploaded model goes into a node, where it replaces the earlier one. */
export const modelFiles: NodeFiles = {
	accept: '.glb,.gltf,.obj,.fbx,model/gltf-binary,model/gltf+json,model/obj,model/fbx',
	async load(chosen) {
		const file = await toShownFormat(chosen)
		const { name } = file
		const mimeType = await acceptedTypeOf(file)
		if (!mimeType?.startsWith('model/'))
			throw new Error(translateStored('node.overlay.model3d.upload.unsupported', { name }))
		const { assetUrl, fileId, sizeBytes } = await uploadFileAsAsset(file, mimeType)
		return (node) => ({
			description: translateStored('node.overlay.fileDesc.model3d', { name }),
			...withData(
				{ data: settledData(node) },
				{
					...withModel({ assetUrls: [assetUrl], fileIds: [fileId] }),
					modelName: name,
					modelSize: `${(sizeBytes / 1_048_576).toFixed(2)} MB`,
					format: formatOf(assetUrl),
				},
			),
		})
	},
}

async function toShownFormat(file: File): Promise<File> {
	const { name } = file
	try {
		if (/\.gltf$/i.test(name) && !isWhole(await file.text())) throw new Error('Parts of it lie in other files')
		return await (await import('./convertModelToGlb')).convertModelToGlb(file)
	} catch (cause) {
		throw new Error(translateStored('node.overlay.model3d.upload.unreadable', { name }), { cause })
	}
}

/** Whether a glTF file holds its own shapes and pictures. Those that it keeps in other files would not be uploaded. */
function isWhole(gltf: string): boolean {
	const { buffers = [], images = [] }: Record<'buffers' | 'images', { uri?: string }[] | undefined> = JSON.parse(gltf)
	// An image without an address lies in a buffer.
	const files = [...buffers, ...images.filter(({ uri }) => uri !== undefined)]
	return files.every(({ uri }) => uri?.startsWith('data:'))
}

/** The changes that put a new model into a node's data. They also remove what was known about the earlier one. */
export const withModel = ({ assetUrls, fileIds }: Pick<GenerationResult, 'assetUrls' | 'fileIds'>): NodeData => ({
	assetUrls,
	fileIds,
	modelUrl: assetUrls[0],
	posterUrl: undefined,
	clipNames: undefined,
	clipIndex: undefined,
	modelName: undefined,
	modelSize: undefined,
	transform: undefined,
})

export const formatOf = (url = ''): string => /\.(obj|fbx)$/i.exec(url)?.[1]?.toLowerCase() ?? 'glb'
