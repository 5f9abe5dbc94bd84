import { Box3, MathUtils, type Object3D, type PerspectiveCamera, Vector3 } from 'three'

/** From where a model is looked at first: a little from above. */
const DIRECTION = new Vector3(1, 0.6, 1).normalize()
/** In radii of the model. */
const MIN_DISTANCE = 2.2
const MIN_RADIUS = 0.001
const MIN_SIDE = 0.0001
/** Used for models without any size. */
const UNIT_BOX = new Box3(new Vector3(-1, 0, -1), new Vector3(1, 2, 1))

/** Moves the camera to where it sees the whole model, and returns the point that it looks at. */
export function frameModel(camera: PerspectiveCamera, model: Object3D): Vector3 {
	const box = boxAround(model)
	const centre = box.getCenter(new Vector3())
	const radius = Math.max(box.getSize(new Vector3()).length() / 2, MIN_RADIUS)
	camera.position.copy(centre).add(DIRECTION)
	camera.lookAt(centre)
	const distance = Math.max(radius * MIN_DISTANCE, distanceToSee(box, camera))
	camera.position.copy(centre).addScaledVector(DIRECTION, distance)
	camera.near = Math.max(radius / 100, MIN_RADIUS)
	camera.far = radius * 100
	camera.updateProjectionMatrix()
	return centre
}

export function boxAround(model: Object3D): Box3 {
	const box = new Box3().setFromObject(model)
	if (box.isEmpty()) model.traverse((part) => box.expandByPoint(part.getWorldPosition(new Vector3())))
	return Math.max(...box.getSize(new Vector3())) < MIN_SIDE ? UNIT_BOX : box
}

/** How far from the middle of the box the camera has to be to see its corners: those in front need the most room. */
function distanceToSee({ min, max }: Box3, { quaternion, fov, aspect }: PerspectiveCamera): number {
	const slope = Math.tan(MathUtils.degToRad(fov / 2))
	const toCamera = quaternion.clone().invert()
	const half = max.clone().sub(min).divideScalar(2)
	const distances = [-1, 1].flatMap((x) =>
		[-1, 1].flatMap((y) =>
			[-1, 1].map((z) => {
				const corner = new Vector3(x, y, z).multiply(half).applyQuaternion(toCamera)
				return corner.z + Math.max(Math.abs(corner.y), Math.abs(corner.x) / aspect) / slope
			}),
		),
	)
	return Math.max(...distances)
}
