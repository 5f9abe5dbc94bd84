import {
	ACESFilmicToneMapping,
	AnimationMixer,
	DirectionalLight,
	Group,
	HemisphereLight,
	PerspectiveCamera,
	Scene,
	Vector3,
	WebGLRenderer,
} from 'three'
import { OrbitControls } from 'three/addons/controls/OrbitControls.js'
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js'
import { errorText } from '#shared'
import { translateStored } from '../../core/locale'
import { drawLoop } from './drawLoop'
import { boxAround, frameModel } from './frameModel'
import { clipNames } from './gltfFile'
import { makeGizmo } from './makeGizmo'
import { applyModelTransform, type ModelTransform, readModelTransform } from './modelTransform'
import { studioLight } from './studioLight'

export type GizmoMode = 'off' | 'rotate' | 'translate' | 'scale'

export interface ModelEvents {
	/** A picture of the model as it stands now. */
	onPoster(pngUrl: string): void
	/** The user has moved, turned or scaled the model by hand. */
	onTransform(transform: ModelTransform): void
	/** The browser has closed this view, for example because it allows only a few WebGL views at a time. */
	onLost(): void
	/** The window has more to do than usual, so a clip pauses. */
	isBusy(): boolean
}

/** A model on the screen. It is drawn only when something has changed. */
export interface OpenModel {
	clipNames: string[]
	place(transform: ModelTransform): void
	/** Moves the camera to where the whole model can be seen. */
	frame(): void
	/** A clip that doesn't exist leaves the model at rest. */
	play(clip: number): void
	setGizmo(mode: GizmoMode): void
	/** Fits the drawing to its container. `pixelRatio` is the number of drawn pixels for each CSS pixel. */
	resize(pixelRatio: number): void
	close(): void
}

/**
 * The longest side of a poster, the picture that the node shows while its model isn't open. Posters are stored in the
 * board, so they have to be small.
 */
const MAX_POSTER_PX = 480

export async function openModel(file: ArrayBuffer, container: HTMLElement, events: ModelEvents): Promise<OpenModel> {
	const {
		scene: model,
		animations,
		parser,
	} = await new GLTFLoader().parseAsync(file, '').catch((cause) => {
		throw new Error(translateStored('canvas.model3dUnreadable', { error: errorText(cause) }), { cause })
	})
	const renderer = new WebGLRenderer({ antialias: true, alpha: true })
	renderer.toneMapping = ACESFilmicToneMapping
	const surface = renderer.domElement
	const scene = litScene()
	const camera = new PerspectiveCamera(45)

	// Puts the model's middle at the origin of `placed`, so that the model is turned and scaled about its middle.
	const placed = new Group()
	scene.add(new Group().add(placed.add(model)))
	const middle = boxAround(model).getCenter(new Vector3())
	placed.parent!.position.copy(middle)
	model.position.sub(middle)

	const orbit = new OrbitControls(camera, surface)
	orbit.enableDamping = !matchMedia('(prefers-reduced-motion: reduce)').matches
	orbit.dampingFactor = 0.15
	const gizmo = makeGizmo(camera, surface)
	const handles = gizmo.getHelper()
	scene.add(handles)

	const mixer = new AnimationMixer(model)
	let isPlaying = false
	let isPosterOld = false
	const { drawSoon, drawNow, stop } = drawLoop(
		(passedMs) => {
			mixer.update(passedMs / 1000)
			orbit.update()
			if (isPosterOld) {
				isPosterOld = false
				handles.visible = false
				renderer.render(scene, camera)
				events.onPoster(pictureOf(surface, container))
				handles.visible = gizmo.object !== undefined
			}
			renderer.render(scene, camera)
		},
		{ isMoving: () => isPlaying, isBusy: events.isBusy },
	)

	orbit.addEventListener('change', drawSoon)
	gizmo.addEventListener('change', drawSoon)
	gizmo.addEventListener('dragging-changed', ({ value: isDragging }) => {
		orbit.enabled = !isDragging
		if (!isDragging) events.onTransform(readModelTransform(placed))
	})
	surface.addEventListener('webglcontextlost', events.onLost)
	container.append(surface)

	return {
		// Read from the file itself, because `GLTFLoader` invents names for clips without one.
		clipNames: clipNames(parser.json.animations ?? []),
		place(transform) {
			applyModelTransform(placed, transform)
			isPosterOld = true
			drawSoon()
		},
		frame() {
			orbit.target.copy(frameModel(camera, placed))
			drawSoon()
		},
		play(index) {
			mixer.stopAllAction()
			const clip = animations[index]
			isPlaying = clip !== undefined
			if (clip) mixer.clipAction(clip).reset().play()
			drawSoon()
		},
		setGizmo(mode) {
			if (mode === 'off') gizmo.detach()
			else gizmo.attach(placed).setMode(mode)
			drawSoon()
		},
		resize(pixelRatio) {
			const width = Math.max(container.clientWidth, 1)
			const height = Math.max(container.clientHeight, 1)
			renderer.setPixelRatio(pixelRatio)
			renderer.setSize(width, height)
			camera.aspect = width / height
			camera.updateProjectionMatrix()
			// The new size has cleared the surface, so the model is drawn at once.
			drawNow()
		},
		close() {
			stop()
			surface.removeEventListener('webglcontextlost', events.onLost)
			surface.remove()
			gizmo.dispose()
			orbit.dispose()
			renderer.dispose()
			// Frees the WebGL context at once, because the browser allows only a few of them.
			renderer.forceContextLoss()
		},
	}
}

function litScene(): Scene {
	const scene = new Scene()
	scene.environment = studioLight()
	scene.environmentIntensity = 0.6
	const sun = new DirectionalLight(0xffffff, 0.8)
	sun.position.set(2, 4, 3)
	return scene.add(new HemisphereLight(0xffffff, 0x404040, 0.5), sun)
}

/** Copies what was just drawn. This must happen in the same task, because the browser clears the surface after it. */
function pictureOf(surface: HTMLCanvasElement, { clientWidth, clientHeight }: HTMLElement): string {
	const scale = Math.min(1, MAX_POSTER_PX / Math.max(clientWidth, clientHeight))
	const picture = document.createElement('canvas')
	picture.width = Math.max(1, Math.round(clientWidth * scale))
	picture.height = Math.max(1, Math.round(clientHeight * scale))
	const context = picture.getContext('2d')!
	context.imageSmoothingQuality = 'high'
	context.drawImage(surface, 0, 0, picture.width, picture.height)
	return picture.toDataURL()
}
