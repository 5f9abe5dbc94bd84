import { type PerspectiveCamera, Vector3 } from 'three'
import { TransformControls } from 'three/addons/controls/TransformControls.js'
import { MAX_SCALE, MIN_SCALE } from './modelTransform'

/** Doubles the size on the way from the middle of the view to its edge. */
const GAIN = 2.5

/** Where the pointer took hold and where it is, on a plane through the middle. Their types leave them out. */
type Held = TransformControls & Record<'pointStart' | 'pointEnd', Vector3>

/** The handles by which a model is turned, moved and scaled. */
export function makeGizmo(camera: PerspectiveCamera, surface: HTMLCanvasElement): TransformControls {
	const gizmo = new TransformControls(camera, surface) as Held
	const scale = new Vector3()
	gizmo.addEventListener('mouseDown', () => scale.copy(gizmo.object!.scale))
	gizmo.addEventListener('objectChange', () => {
		const { object, mode, axis, pointStart, pointEnd } = gizmo
		if (!object || mode !== 'scale') return
		if (axis === 'XYZ') {
			// By itself it compares distances from the middle, which is where the handle for all sides lies.
			const outwards = new Vector3(1, 1, 0).normalize().applyQuaternion(camera.quaternion)
			const way = pointEnd.clone().sub(pointStart).dot(outwards) / camera.position.distanceTo(object.position)
			object.scale.copy(scale).multiplyScalar(2 ** (way * GAIN))
		}
		object.scale.clampScalar(MIN_SCALE, MAX_SCALE)
	})
	return gizmo
}
