import { translateStored } from '../../core/locale'
import { readableUrl } from '../../core/pageBridge'
import { whyMissing } from '../bodies/whyMissing'

const GLB_MAGIC = 0x46546c67
const GLB_CHUNK_JSON = 0x4e4f534a
const GLB_HEADER_BYTES = 12
const CHUNK_HEADER_BYTES = 8

/** Only models in these formats can be shown. Models in other formats are just stored. */
export const isGltfUrl = (url: string): boolean => /\.(glb|gltf)(\?|$)/i.test(url)

export async function fetchModelBytes(url: string): Promise<ArrayBuffer> {
	const response = await fetch(readableUrl(url)).catch(() => undefined)
	if (!response?.ok) throw new Error(whyMissing(url))
	return await response.arrayBuffer()
}

/** The names of a model's clips. Empty if the file can't be understood. Throws if the file can't be loaded. */
export async function readGltfClipNames(url: string): Promise<string[]> {
	const file = await fetchModelBytes(url)
	try {
		const { animations } = Object(JSON.parse(gltfJson(file)))
		return Array.isArray(animations) ? clipNames(animations) : []
	} catch {
		return []
	}
}

export const clipNames = (clips: readonly { name?: unknown }[]): string[] =>
	clips.map((clip, index) => {
		const name = Object(clip).name
		return typeof name === 'string' && name ? name : translateStored('canvas.model3dClipNumber', { number: index + 1 })
	})

/** The JSON in a glTF or GLB file, which describes the model. */
function gltfJson(file: ArrayBuffer): string {
	const decode = (bytes: ArrayBuffer) => new TextDecoder().decode(bytes)
	const view = new DataView(file)
	if (file.byteLength < GLB_HEADER_BYTES || view.getUint32(0, true) !== GLB_MAGIC) return decode(file)
	for (let at = GLB_HEADER_BYTES; at + CHUNK_HEADER_BYTES <= file.byteLength; ) {
		const start = at + CHUNK_HEADER_BYTES
		const end = start + view.getUint32(at, true)
		if (end > file.byteLength) break
		if (view.getUint32(at + 4, true) === GLB_CHUNK_JSON) return decode(file.slice(start, end))
		at = end
	}
	return ''
}
