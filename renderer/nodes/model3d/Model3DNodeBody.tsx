/*
 * Shows a 3-D node as an empty state, a hint, a poster or an open viewer, depending on its stored
 * URL and on whether the user has opened it. Lasting facts such as the transform, clip names and
 * poster live in the node's data, while the open state and the chosen handles are local and vanish
 * on unmount. The viewer reports changes through callbacks, these write to the node, and the new
 * data flows back into the viewer as props.
 */
import { Box, Focus, type LucideIcon, Move, Rotate3d, RotateCcw, Scaling } from 'lucide-react'
import { type ReactNode, useMemo, useRef, useState } from 'react'
import { type CanvasNode, type NodeData, nodeDisplayName } from '#shared'
import { CLICK_TOLERANCE_PX, distance } from '../../canvas/pointer/followPointer'
import { setSelectedNodeIds, useLive } from '../../canvas/store'
import { isViewMoving, useDrawnView } from '../../canvas/view/drawnView'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { amendNode } from '../../canvas/workspace/steps'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { type TextKey, useLocale } from '../../core/locale'
import { IconButton } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { BodyWithoutResults, RunNotice } from '../bodies/RunStates'
import { textOf, withData } from '../nodeFields'
import { isGltfUrl } from './gltfFile'
import { Model3DViewer } from './Model3DViewer'
import { IDENTITY_TRANSFORM, sanitizeModelTransform } from './modelTransform'
import type { GizmoMode } from './openModel'

/**
 * The order here is the order of the buttons. `off` has no button of its own: a click on the
 * pressed button returns to it.
 */
const GIZMOS: [mode: GizmoMode, label: TextKey, icon: LucideIcon][] = [
	['rotate', 'canvas.model3dTransform.rotate', Rotate3d],
	['translate', 'canvas.model3dTransform.translate', Move],
	['scale', 'canvas.model3dTransform.scale', Scaling],
]

/** The body of a 3-D node. A click opens the model, if it has a format that can be shown. */
export function Model3DNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	const [isOpen, setOpen] = useState(false)
	const url = textOf(node.data?.modelUrl)
	if (!url) {
		return (
			<BodyWithoutResults
				node={node}
				icon={
					<Hint>
						<Box />
						{t('canvas.model3dEmpty')}
					</Hint>
				}
			/>
		)
	}
	// The format is checked before `isOpen`, so a URL ending in `.obj` gets the hint even if an
	// earlier model was open. `RunNotice` is a sibling of these branches, so it is rendered with
	// each of them.
	return (
		<div className="absolute inset-0">
			{!isGltfUrl(url) ? (
				<Hint>
					<Box />
					{t('canvas.model3dNoPreview')} — {textOf(node.data?.modelName) ?? url.split('/').at(-1)}
				</Hint>
			) : isOpen ? (
				<OpenedModel node={node} url={url} onClose={() => setOpen(false)} />
			) : (
				<PosterButton node={node} onOpen={() => setOpen(true)} />
			)}
			<RunNotice node={node} />
		</div>
	)
}

const Hint = ({ children }: { children: ReactNode }) => (
	<div className="grid size-full place-content-center justify-items-center gap-2 p-3 text-center text-muted-foreground text-xs [&>svg]:size-8 [&>svg]:stroke-[1.5]">
		{children}
	</div>
)

/** A click opens the model; a drag still moves its node. */
function PosterButton({ node, onOpen }: { node: CanvasNode; onOpen(): void }) {
	// A ref is enough, because the position matters only once the click comes and needs no new
	// render.
	const down = useRef<MouseEvent>(null)
	return (
		<button
			type="button"
			onPointerDown={({ nativeEvent }) => {
				down.current = nativeEvent
			}}
			onClick={({ nativeEvent: click }) => {
				// A click also follows a drag that ends on the button, so the distance tells them
				// apart. If no pointer has gone down yet, as with a first click by keyboard, the
				// click is compared with itself: the distance is 0 and the model opens.
				if (distance(down.current ?? click, click) < CLICK_TOLERANCE_PX) onOpen()
			}}
			className="size-full cursor-[inherit]"
		>
			<Poster node={node} />
		</button>
	)
}

/**
 * Stands in the closed node and also in the viewer while the model loads, so the picture stays in
 * place during opening.
 */
function Poster({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const posterUrl = textOf(node.data?.posterUrl)
	// Without `draggable={false}`, the browser would start its own image drag instead of letting
	// the node be dragged.
	if (posterUrl)
		return <img src={posterUrl} alt={nodeDisplayName(node)} draggable={false} className="size-full object-contain" />
	return (
		<Hint>
			<Box />
			{t('canvas.model3dViewReady')}
		</Hint>
	)
}

/**
 * Facts from the viewer are stored only while the node still has this `url`, so a late poster
 * can't end up on a newer model. Changes by the user go through `changeNodeData` instead. When the
 * WebGL view is lost, `onClose` brings back the poster.
 */
function OpenedModel({ node, url, onClose }: { node: CanvasNode; url: string; onClose(): void }) {
	const { id, data = {} } = node
	const { t } = useLocale()
	const [gizmo, setGizmo] = useState<GizmoMode>('off')
	// Only a change of this number counts: going from 0 to 1 makes the viewer frame the model
	// again.
	const [reframe, setReframe] = useState(0)
	// Each call returns a new object, and the viewer places the model and makes a poster whenever
	// that object changes. Without the memo, storing the poster would render this again and lead
	// to another poster, without end.
	const transform = useMemo(() => sanitizeModelTransform(data.transform), [data.transform])
	// The viewer multiplies this by the screen's pixel ratio: zoom 2 on a screen with ratio 2
	// draws 4 pixels for each CSS pixel.
	const zoom = useDrawnView((view) => view.zoom)
	// Stores what the viewer has found out about the model. The user changed nothing, so this is no undo step.
	const storeModelFacts = (known: NodeData) =>
		amendNode(id, (now) => (now.data?.modelUrl === url ? { ...now, ...withData(now, known) } : now))

	return (
		// Clicks in the viewer don't reach the canvas, so the node has to be selected here.
		<div className="group relative size-full" onClickCapture={() => setSelectedNodeIds([id])}>
			<Model3DViewer
				url={url}
				clipIndex={Number(data.clipIndex ?? 0)}
				transform={transform}
				gizmo={gizmo}
				reframe={reframe}
				zoom={zoom}
				onClipNames={(clipNames) => storeModelFacts({ clipNames })}
				onPoster={(posterUrl) => storeModelFacts({ posterUrl })}
				onTransform={(changed) => changeNodeData(id, { transform: changed })}
				onLost={onClose}
				isBusy={() => isViewMoving() || useLive.getState().drag !== undefined}
			>
				<Poster node={node} />
			</Model3DViewer>
			<KeepEvents className="surface-floating absolute top-2 left-2 flex rounded-lg p-0.5 group-has-[[role=alert]]:hidden">
				{GIZMOS.map(([mode, label, Icon]) => (
					<IconButton
						key={mode}
						size="sm"
						label={t(label)}
						pressed={gizmo === mode}
						onClick={() => setGizmo(gizmo === mode ? 'off' : mode)}
					>
						<Icon />
					</IconButton>
				))}
				<IconButton
					size="sm"
					label={t('canvas.model3dTransform.reset')}
					onClick={() => changeNodeData(id, { transform: IDENTITY_TRANSFORM })}
				>
					<RotateCcw />
				</IconButton>
				<IconButton size="sm" label={t('canvas.model3dTransform.reframe')} onClick={() => setReframe(reframe + 1)}>
					<Focus />
				</IconButton>
			</KeepEvents>
		</div>
	)
}
