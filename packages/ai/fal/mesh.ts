import { listOf, stringOf } from '../http'

interface MeshFile {
	url?: string
	content_type?: string
	file_name?: string
}

/** The fields in which fal's models return their files. Each model fills in only some of them. */
export interface MeshAnswer {
	model_urls: Record<string, MeshFile | null> | null
	model_glb: MeshFile | null
	model_obj: MeshFile | null
	model_mesh: MeshFile | null
	model_meshes: MeshFile[]
}

const MESH_TYPES: Record<string, string | undefined> = {
	glb: 'model/gltf-binary',
	gltf: 'model/gltf+json',
	obj: 'model/obj',
	fbx: 'model/fbx',
	usdz: 'model/vnd.usdz+zip',
}

/** The file that `model_urls` has in the format that was asked for, else another one. */
export function pickFalMesh(
	answer: Partial<MeshAnswer>,
	format: string,
): { url: string; mimeType: string } | undefined {
	const files: [MeshFile | null | undefined, format: string][] = [
		...[format, 'glb', 'fbx', 'obj', 'usdz'].map((name): [MeshFile | null | undefined, string] => [
			answer.model_urls?.[name],
			name,
		]),
		[answer.model_glb, 'glb'],
		[answer.model_obj, 'obj'],
		[answer.model_mesh, format],
		...listOf(answer.model_meshes).map((file): [MeshFile, string] => [file, format]),
	]
	for (const [file, expected] of files) {
		const url = stringOf(file?.url)
		if (url) return { url, mimeType: typeOf(file!, expected) }
	}
	return undefined
}

/** The file's MIME type. Some files are declared as plain bytes, so the file's name or the expected format decides. */
function typeOf({ content_type, file_name }: MeshFile, expected: string): string {
	const declared = stringOf(content_type).toLowerCase()
	if (Object.values(MESH_TYPES).includes(declared)) return declared
	const ending = stringOf(file_name).toLowerCase().split('.').at(-1)!
	return MESH_TYPES[ending] ?? MESH_TYPES[expected] ?? 'model/gltf-binary'
}
