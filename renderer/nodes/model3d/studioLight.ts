import { CompressedCubeTexture, DataUtils, HalfFloatType, RGBAFormat, Vector3 } from 'three'

/** Soft lamps around a model in a light room: where each is, how small and how bright. */
const LAMPS = [
	{ at: new Vector3(0.1, 1, 0.1).normalize(), sharpness: 40, brightness: 26 },
	{ at: new Vector3(1, 0.5, 0.3).normalize(), sharpness: 70, brightness: 18 },
	{ at: new Vector3(-0.8, 0.4, 0.9).normalize(), sharpness: 100, brightness: 20 },
	{ at: new Vector3(-0.5, 0.3, -1).normalize(), sharpness: 60, brightness: 15 },
]
const CEILING = 0.8
const FLOOR = 0.2

/** For each face of a cube texture, turns a point on the face into the direction from the cube's middle. */
const FACES: ((x: number, y: number) => Vector3)[] = [
	(x, y) => new Vector3(1, -y, -x),
	(x, y) => new Vector3(-1, -y, x),
	(x, y) => new Vector3(x, 1, y),
	(x, y) => new Vector3(x, -1, -y),
	(x, y) => new Vector3(x, -y, 1),
	(x, y) => new Vector3(-x, -y, -1),
]
/** The sizes of the texture's mipmaps. The first one is for surfaces like mirrors, the last one for matt surfaces. */
const SIZES = [64, 32, 16, 8]

/**
 * The light on a model from all sides, as a texture. Rough surfaces reflect the light blurred. A formula can blur soft,
 * round lamps, while blurring a picture of real surroundings would take seconds without a graphics card.
 */
export function studioLight(): CompressedCubeTexture {
	const faces = FACES.map((direction) => ({
		width: SIZES[0]!,
		height: SIZES[0]!,
		mipmaps: SIZES.map((size, level) => {
			const roughness = 1 - Math.sqrt(1 - level / (SIZES.length - 1))
			const data = new Uint16Array(size * size * 4)
			for (let pixel = 0; pixel < size * size; pixel++) {
				const x = (2 * ((pixel % size) + 0.5)) / size - 1
				const y = (2 * (Math.floor(pixel / size) + 0.5)) / size - 1
				const light = DataUtils.toHalfFloat(lightFrom(direction(x, y).normalize(), roughness))
				data.set([light, light, light, DataUtils.toHalfFloat(1)], pixel * 4)
			}
			return { data, width: size, height: size }
		}),
	}))
	// `CompressedCubeTexture` takes ready mipmaps. It accepts uncompressed pixels too, although its types don't.
	const texture = new CompressedCubeTexture(faces as never, RGBAFormat as never, HalfFloatType)
	texture.isPMREMTexture = true
	texture.needsUpdate = true
	return texture
}

/** The light from a direction, as a surface reflects it. A rough surface shows the lamps wider and dimmer. */
function lightFrom(direction: Vector3, roughness: number): number {
	const blur = roughness ** 4 / (0.5 + 1.6 * roughness ** 4)
	const height = direction.y * (1 - roughness / 3)
	const walls = FLOOR + ((CEILING - FLOOR) * (height + 1)) / 2
	return LAMPS.reduce((light, { at, sharpness, brightness }) => {
		const blurred = sharpness / (1 + sharpness * blur)
		return light + brightness * (blurred / sharpness) * Math.exp(blurred * (direction.dot(at) - 1))
	}, walls)
}
