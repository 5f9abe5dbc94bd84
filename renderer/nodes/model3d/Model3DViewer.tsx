import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { errorText } from '#shared'
import { useLocale } from '../../core/locale'
import { ErrorLine } from '../../ui'
import { fetchModelBytes } from './gltfFile'
import { IDENTITY_TRANSFORM, type ModelTransform } from './modelTransform'
import type { GizmoMode, ModelEvents, OpenModel } from './openModel'

interface Model3DViewerProps extends Partial<ModelEvents> {
	/** A glTF or GLB file. */
	url: string
	/** -1 leaves the model at rest. */
	clipIndex?: number
	transform?: ModelTransform
	gizmo?: GizmoMode
	/** Each new number brings the whole model into view. */
	reframe?: number
	/** The zoom of the canvas. The model is drawn with as many pixels as it takes up on the screen. */
	zoom?: number
	onClipNames?(names: string[]): void
	/** Shown until the model has loaded. */
	children?: ReactNode
}

/** Events that are kept from the canvas, so that turning the model moves neither the view nor the node. */
const KEPT_EVENTS = ['pointerdown', 'click', 'dblclick', 'contextmenu', 'wheel', 'touchstart', 'touchmove']

/** A model that can be turned, moved and scaled. */
export function Model3DViewer({ url, children, ...props }: Model3DViewerProps) {
	const { clipIndex = 0, transform = IDENTITY_TRANSFORM, gizmo = 'off', reframe = 0, zoom = 1 } = props
	const { t } = useLocale()
	const container = useRef<HTMLDivElement>(null)
	const [model, setModel] = useState<OpenModel>()
	const [error, setError] = useState<string>()
	const onPoster = useEffectEvent((pngUrl: string) => props.onPoster?.(pngUrl))
	const onTransform = useEffectEvent((changed: ModelTransform) => props.onTransform?.(changed))
	const onLost = useEffectEvent(() => props.onLost?.())
	const isBusy = useEffectEvent(() => props.isBusy?.() ?? false)
	const onClipNames = useEffectEvent((names: string[]) => props.onClipNames?.(names))

	useEffect(() => {
		let isGone = false
		let opened: OpenModel | undefined
		const open = async () => {
			const [{ openModel }, file] = await Promise.all([import('./openModel'), fetchModelBytes(url)])
			if (isGone || !container.current) return
			opened = await openModel(file, container.current, { onPoster, onTransform, onLost, isBusy })
			if (isGone) return opened.close()
			if (opened.clipNames.length > 0) onClipNames(opened.clipNames)
			setModel(opened)
		}
		open().catch((thrown) => isGone || setError(errorText(thrown)))
		return () => {
			isGone = true
			opened?.close()
			setModel(undefined)
			setError(undefined)
		}
	}, [url])

	useEffect(() => {
		if (!model || !container.current) return
		const resize = () => model.resize(zoom * (devicePixelRatio || 1))
		resize()
		const observer = new ResizeObserver(resize)
		observer.observe(container.current)
		return () => observer.disconnect()
	}, [model, zoom])
	useEffect(() => model?.place(transform), [model, transform])
	useEffect(() => model?.play(clipIndex), [model, clipIndex])
	useEffect(() => model?.setGizmo(gizmo), [model, gizmo])
	// biome-ignore lint/correctness/useExhaustiveDependencies: every new number asks for it again
	useEffect(() => model?.frame(), [model, reframe])

	useEffect(() => {
		const keeping = new AbortController()
		for (const type of KEPT_EVENTS) {
			container.current?.addEventListener(type, (event) => event.stopPropagation(), { signal: keeping.signal })
		}
		return () => keeping.abort()
	}, [])

	return (
		<>
			<div ref={container} className="absolute inset-0 cursor-grab active:cursor-grabbing" />
			{error !== undefined ? (
				<ErrorLine className="absolute inset-0 m-auto h-fit p-4 text-xs">
					{error || t('canvas.model3dFailed')}
				</ErrorLine>
			) : (
				!model && children
			)}
		</>
	)
}
