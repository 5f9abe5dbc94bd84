import { type PerspectiveCamera, Vector3 } from 'three'
import { TransformControls } from 'three/addons/controls/TransformControls.js'
import { MAX_SCALE, MIN_SCALE } from './modelTransform'

/** With this factor, a drag of half the view's height to the upper right about doubles the model's size. */
const GAIN = 2.5

/**
 * Adds two fields that the types of `TransformControls` lack. They say where the drag began and where the pointer is
 * now, on a plane through the model's middle.
 */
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
			// `TransformControls` compares the pointer's distances from the middle. The handle that scales all axes lies
			// there, so how far the pointer has moved to the upper right counts instead.
			const outwards = new Vector3(1, 1, 0).normalize().applyQuaternion(camera.quaternion)
			const way = pointEnd.clone().sub(pointStart).dot(outwards) / camera.position.distanceTo(object.position)
			object.scale.copy(scale).multiplyScalar(2 ** (way * GAIN))
		}
		object.scale.clampScalar(MIN_SCALE, MAX_SCALE)
	})
	return gizmo
}
