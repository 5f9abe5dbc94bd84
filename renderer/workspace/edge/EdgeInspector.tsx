/*
 * Edits the label, line style, animation and colour of the selected edge in a floating panel. The
 * edge is read from the canvas store, and edits go back there, so the panel shows what the board
 * holds. Chips and colours use `changeEdge` for a finished change, whereas typing uses
 * `updateEdge` and leaves the undo step to a later `recordStep`. A colour that is still being
 * chosen stays in local state until it is picked.
 */
import { X } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { type CanvasEdge, cn } from '#shared'
import { COLOR_CHOICES, DEFAULT_EDGE_COLOR } from '../../canvas/defaultColors'
import { setSelectedEdgeId, useCanvas } from '../../canvas/store'
import { changeEdge, updateEdge } from '../../canvas/workspace/actions/changeBoard'
import { recordStep } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { useLocale } from '../../core/locale'
import { Button, Chip, ColorWell, IconButton, Input } from '../../ui'

/** The settings of the selected edge. The panel doesn't take the focus when it appears, so Delete removes the edge. */
export function EdgeInspector() {
	// Selected nodes take precedence: with one or more of them the panel is hidden, even if an
	// edge id is still set. The edge is looked up by id in the current list, so the panel also
	// disappears when its edge is deleted.
	const edge = useCanvas(({ edges, selectedEdgeId, selectedNodeIds }) =>
		selectedEdgeId && selectedNodeIds.length === 0 ? edges.find(({ id }) => id === selectedEdgeId) : undefined,
	)
	// The key mounts a new panel for another edge. That runs the cleanup in `LabelSection` for the
	// old edge, and starts the typing flag and the colour preview afresh. Without it, unfinished
	// typing could be counted for the wrong edge.
	return edge ? <Panel key={edge.id} edge={edge} /> : null
}

function Panel({ edge }: { edge: CanvasEdge }) {
	const { t } = useLocale()
	const isAgentOpen = useWorkspace((workspace) => workspace.isAgentOpen)
	// For changes that are complete with one click. They need no `recordStep` here, unlike the
	// letters typed in `LabelSection`.
	const change = (patch: Partial<CanvasEdge>) => changeEdge(edge.id, patch)
	return (
		<aside
			aria-label={t('edgeInspector.title')}
			className={cn(
				'surface-floating fixed top-20 right-edge z-20 grid w-72 animate-appear gap-4 rounded-2xl p-4',
				isAgentOpen && 'right-[404px]',
			)}
		>
			<header className="-mt-1 -mr-1.5 flex items-center justify-between">
				<h2 className="font-semibold text-base">{t('edgeInspector.title')}</h2>
				<IconButton label={t('common.close')} onClick={() => setSelectedEdgeId(undefined)}>
					<X />
				</IconButton>
			</header>
			<LabelSection edge={edge} onClear={() => change({ label: '' })} />
			<div className="flex items-center gap-1.5">
				{(['curved', 'straight'] as const).map((style) => (
					<Chip key={style} pressed={style === (edge.style || 'curved')} onClick={() => change({ style })}>
						{t(`edgeInspector.${style}`)}
					</Chip>
				))}
				<Chip
					pressed={edge.animated}
					onClick={() => change({ animated: !edge.animated })}
					className="ml-auto gap-1.5 px-2.5"
				>
					<span className={cn('size-1.5 rounded-full', edge.animated ? 'bg-primary' : 'bg-muted-foreground/40')} />
					{t('edgeInspector.animated')}
				</Chip>
			</div>
			<ColorSection color={edge.color} onPick={(color) => change({ color })} />
		</aside>
	)
}

const Section = ({ heading, action, children }: { heading: string; action?: ReactNode; children: ReactNode }) => (
	<section className="grid gap-2">
		<div className="flex h-6 items-center justify-between">
			<h3 className="font-medium text-muted-foreground text-xs">{heading}</h3>
			{action}
		</div>
		{children}
	</section>
)

/** Changes the edge with every letter, but records an undo step only on Enter or when the user leaves the field. */
function LabelSection({ edge: { id, label }, onClear }: { edge: CanvasEdge; onClear(): void }) {
	const { t } = useLocale()
	// A ref, because it must survive renders and be readable during unmount, but changes nothing
	// on the screen.
	const hasTyped = useRef(false)
	// `useRef` keeps the function of the first render. That is fine because the id can't change
	// under the panel's key and the edges are read from the store at the time of the call.
	// Resetting the flag makes repeated calls harmless: Enter followed by leaving the field
	// records one step, not two.
	const finish = useRef(() => {
		// The edge may have been deleted while its label was being edited. Its typing then gets no
		// step of its own.
		const isThere = useCanvas.getState().edges.some((edge) => edge.id === id)
		if (hasTyped.current && isThere) recordStep()
		hasTyped.current = false
	})
	// Returns `finish` as the cleanup, so it runs on unmount. This covers a panel that closes
	// without a blur event, for example when the selection is cleared from elsewhere.
	useEffect(() => finish.current, [])
	return (
		<Section
			heading={t('edgeInspector.label')}
			action={
				label && (
					<Button look="quiet" onClick={onClear}>
						{t('common.clear')}
					</Button>
				)
			}
		>
			<Input
				value={label}
				aria-label={t('edgeInspector.label')}
				placeholder={t('edgeInspector.label.placeholder')}
				onChange={(event) => {
					// Marks the typing as unrecorded. Clicking into the field and leaving it again
					// without a letter therefore adds no empty undo step.
					hasTyped.current = true
					updateEdge(id, { label: event.target.value })
				}}
				onBlur={finish.current}
				onKeyDown={(event) => event.key === 'Enter' && !event.nativeEvent.isComposing && finish.current()}
			/>
		</Section>
	)
}

/** An edge without a colour has that of its source's layer. */
function ColorSection({ color, onPick }: { color: string; onPick(color: string): void }) {
	const { t } = useLocale()
	// The colour under the pointer while the user is still choosing in the well, or undefined when
	// no choice is in progress.
	const [passed, setPassed] = useState<string>()
	// An edge without a colour gives '' here, so no round button is marked and the well falls back
	// to `DEFAULT_EDGE_COLOR`. The buttons compare in lower case, so a stored '#AABBCC' matches a
	// choice of '#aabbcc'.
	const shown = passed ?? color
	return (
		<Section
			heading={t('edgeInspector.color')}
			action={
				<Button look="quiet" data-tooltip={t('edgeInspector.layerColor.tooltip')} onClick={() => onPick('')}>
					{t('edgeInspector.layerColor')}
				</Button>
			}
		>
			<div className="flex items-center justify-between">
				{COLOR_CHOICES.map(([label, value]) => (
					<button
						key={value}
						type="button"
						aria-label={t(label)}
						data-tooltip={t(label)}
						aria-pressed={value === shown.toLowerCase()}
						onClick={() => onPick(value)}
						style={{ backgroundColor: value }}
						className={cn(
							'size-6 rounded-full transition hover:scale-110',
							value === shown.toLowerCase() && 'ring-2 ring-primary ring-offset-2 ring-offset-popover',
						)}
					/>
				))}
				<ColorWell
					label={t('edgeInspector.customColor')}
					color={shown || DEFAULT_EDGE_COLOR}
					start={DEFAULT_EDGE_COLOR}
					onPreview={setPassed}
					onPick={(color) => {
						// Ends the preview. If it stayed, it would go on hiding the edge's own
						// colour, also after a later click on one of the buttons.
						setPassed(undefined)
						onPick(color)
					}}
				/>
			</div>
		</Section>
	)
}
