import { type AnimationClip, Group, LoadingManager, type Material, type Mesh, type Object3D, Texture } from 'three'
import { GLTFExporter } from 'three/addons/exporters/GLTFExporter.js'
import { FBXLoader } from 'three/addons/loaders/FBXLoader.js'
import { OBJLoader } from 'three/addons/loaders/OBJLoader.js'

type Reader = (file: File) => Promise<Object3D>

const READERS = new Map<string, Reader>([
	['fbx', readFbx],
	['obj', async (file) => new OBJLoader().parse(await file.text())],
])

/**
 * Converts an FBX or OBJ file to GLB, without the textures that lie in other files. Files in other formats and empty
 * models stay as they are.
 */
export async function convertModelToGlb(file: File): Promise<File> {
	const [name, ext] = splitName(file.name)
	const model = await READERS.get(ext)?.(file)
	if (!model || model.children.length === 0) return file
	const animations: AnimationClip[] = model.animations
	const glb = (await new GLTFExporter().parseAsync(model, { binary: true, animations })) as ArrayBuffer
	return new File([glb], `${name}.glb`, { type: 'model/gltf-binary' })
}

function splitName(fileName: string): [name: string, ext: string] {
	const dot = fileName.lastIndexOf('.')
	return [dot < 0 ? fileName : fileName.slice(0, dot), fileName.slice(dot + 1).toLowerCase()]
}

/** Waits for the textures too, because `FBXLoader` returns the model before they are loaded. */
async function readFbx(file: File): Promise<Object3D> {
	const embedded: string[] = []
	const manager = new LoadingManager()
	// Textures in other files on the user's computer can't be read from here, so they get an empty URL.
	manager.setURLModifier((url) => {
		if (!/^(blob|data):/.test(url)) return 'data:,'
		embedded.push(url)
		return url
	})
	const loaded = new Promise<void>((resolve) => {
		manager.onLoad = resolve
	})
	const model = new FBXLoader(manager).parse(await file.arrayBuffer(), '')
	if (embedded.length > 0) await loaded
	for (const url of embedded) URL.revokeObjectURL(url)
	model.traverse((part) => {
		const { material = [] } = part as Partial<Mesh>
		for (const painted of [material].flat()) dropMissingTextures(painted)
	})
	return model.children.length > 0 ? inMetres(model) : model
}

/** GLB files count in metres. FBX files count in centimetres, or in the multiple of a centimetre that they name. */
function inMetres(model: Group): Group {
	const { unitScaleFactor } = model.userData
	const isNamed = Number.isFinite(unitScaleFactor) && unitScaleFactor > 0
	// A clip may scale the model itself, so the group around it is scaled.
	const scaled = new Group().add(model)
	scaled.scale.setScalar((isNamed ? unitScaleFactor : 1) / 100)
	scaled.animations = model.animations
	return scaled
}

function dropMissingTextures(material: Material): void {
	const slots = material as unknown as Record<string, unknown>
	for (const [slot, texture] of Object.entries(slots)) {
		if (texture instanceof Texture && !(texture.image as HTMLImageElement | null)?.naturalWidth) slots[slot] = null
	}
}
