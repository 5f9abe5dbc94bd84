import { screenToCanvasPoint } from '#shared'
import { setCamera, useCamera, useCanvasBox, useView } from '../store'
import { stopCamera } from '../view/camera'
import { followPointer, keepPointer } from './followPointer'

/** The canvas point under the pointer. */
export const canvasPoint = (pointer: { clientX: number; clientY: number }) =>
	screenToCanvasPoint(pointer, useCamera.getState(), useCanvasBox.getState())

/** Returns the function that pans the view, so that the pressed canvas point stays under the pointer. */
export function panFrom({ clientX, clientY }: PointerEvent): (event: PointerEvent) => void {
	stopCamera()
	const { x, y } = useCamera.getState()
	return (event) => setCamera(({ zoom }) => ({ x: x + event.clientX - clientX, y: y + event.clientY - clientY, zoom }))
}

export function startPanning(down: PointerEvent): void {
	useView.setState({ isPanning: true })
	keepPointer(down)
	followPointer({
		onMove: panFrom(down),
		onEnd(event) {
			// On Linux, the middle button would paste the text that was selected last into the field with the caret.
			event?.preventDefault()
			useView.setState({ isPanning: false })
		},
	})
}
