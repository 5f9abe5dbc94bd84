/*
 * Shows one layer of the list, with its name, its node count and the controls for colour,
 * visibility, lock and deletion. The layer belongs to the parent: edits leave as patches through
 * `onChange`, and the row shows them once they come back in `layer`. The state kept here is
 * short-lived, namely whether the name is being edited and which colour the pointer passes in the
 * chooser. The parent decides whether the colour picker is open, so it can limit that to one row.
 */
import { Eye, EyeOff, GripVertical, Lock, LockOpen, Palette, Trash2 } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react'
import { cn, type Layer } from '#shared'
import { ROW_KEYS } from '../../canvas/switcher/EntryRow'
import { NameInput } from '../../canvas/switcher/NameInput'
import { useLocale } from '../../core/locale'
import { Badge, IconButton, passFocusOn } from '../../ui'
import { LayerColorPicker } from './LayerColorPicker'

interface LayerRowProps {
	layer: Layer
	/** The layer's name as the user sees it. The default name is translated. */
	name: string
	/** How many nodes are on the layer. */
	count: number
	/**
	 * Clicking the name of the active row does nothing, as the row then leaves out its click
	 * handler.
	 */
	isActive: boolean
	isRecolored: boolean
	/**
	 * Called by both the round colour button and the palette button, to open the picker or close
	 * it again.
	 */
	onToggleColors(): void
	onActivate(): void
	/**
	 * The patch holds just the changed fields, for example `{ locked: true }`, and the parent must
	 * merge it into the layer.
	 */
	onChange(patch: Partial<Layer>): void
	/** `undefined` for the only layer, which can't be deleted. */
	onDelete?(): void
	isDragged: boolean
	/**
	 * Receives the pointer press on the whole top strip, not just on the grip. The row holds it
	 * back while its name or colour is being edited.
	 */
	onDragStart?(event: PointerEvent): void
	/**
	 * Gets the keys pressed on the name button, except F2, which starts renaming here.
	 */
	onKeyDown(event: KeyboardEvent): void
}

export function LayerRow(props: LayerRowProps) {
	const { layer, name, count, isActive, isRecolored, isDragged, onToggleColors, onActivate, onChange, onDelete } = props
	const { t } = useLocale()
	// Turned on by F2 or a double click, whose first click also activates an inactive layer. While
	// it is on, an input replaces the name button. Committing the name unchanged sends no patch,
	// so a translated default name isn't stored by accident.
	const [isRenamed, setRenamed] = useState(false)
	// The colour being tried out in the chooser, or `undefined` when there is none. It never
	// reaches the board from here.
	const [passedColor, setPassedColor] = useState<string>()
	// The preview wins over the stored colour. Both the round button and the picker use the
	// result, so the hex digits follow the preview too.
	const color = passedColor ?? layer.color
	const { visible, locked } = layer
	const row = useRef<HTMLLIElement>(null)
	// Runs when the row appears and when `isActive` changes, so other edits don't scroll the list.
	// With `nearest`, a row that is already in view stays put.
	useEffect(() => {
		// A new layer becomes the active one, and may be out of view at the end of the list.
		if (isActive) row.current?.scrollIntoView({ block: 'nearest' })
	}, [isActive])
	// Without this, selecting text in the name input or using the picker's row could begin a drag.
	// The missing handler also dims the grip and takes away its grab cursor.
	const onDragStart = isRenamed || isRecolored ? undefined : props.onDragStart
	return (
		<li
			ref={row}
			data-entry-id={layer.id}
			className={cn(
				'group grid grid-cols-1 gap-3 rounded-lg border bg-card p-1.5 transition-colors',
				isActive && 'border-primary/60 bg-primary/8',
				// The drag looks for the row under the pointer, and must not find the dragged one.
				isDragged && 'pointer-events-none opacity-50',
			)}
		>
			<div ref={passFocusOn} className="flex items-center gap-1" onPointerDown={onDragStart}>
				<span
					role="img"
					aria-label={t('layer.drag.label')}
					data-tooltip={t('layer.drag.tooltip')}
					data-tooltip-keys="Alt+↑↓"
					className={cn('flex px-1 text-muted-foreground', onDragStart ? 'cursor-grab' : 'opacity-40')}
				>
					<GripVertical aria-hidden />
				</span>
				<button
					type="button"
					aria-label={t('layer.changeColor.tooltip')}
					aria-description={name}
					data-tooltip={t('layer.changeColor.tooltip')}
					onClick={onToggleColors}
					style={{ backgroundColor: color }}
					className="size-4 shrink-0 rounded-full border transition hover:scale-110"
				/>
				{isRenamed ? (
					<NameInput
						name={name}
						onCommit={(typed) => typed !== name && onChange({ name: typed })}
						onClose={() => setRenamed(false)}
					/>
				) : (
					<button
						type="button"
						data-name-button
						aria-pressed={isActive}
						aria-keyshortcuts={ROW_KEYS}
						data-tooltip={t('layer.activate.tooltip')}
						onClick={isActive ? undefined : onActivate}
						onDoubleClick={() => setRenamed(true)}
						onKeyDown={(event) => (event.key === 'F2' ? setRenamed(true) : props.onKeyDown(event))}
						className="flex h-9 min-w-0 flex-1 items-center gap-2 rounded-md px-1.5 text-left"
					>
						<span
							data-tooltip={t('layer.rename.tooltip')}
							data-tooltip-keys="F2"
							className={cn('truncate font-medium', !visible && 'opacity-55')}
						>
							{name}
						</span>
						<Badge tone={isActive ? 'primary' : 'neutral'}>{t(isActive ? 'layer.active' : 'layer.select')}</Badge>
					</button>
				)}
				<span className="px-2 text-muted-foreground tabular-nums">{count}</span>
				<IconButton
					label={t('layer.changeColor.label')}
					aria-description={name}
					pressed={isRecolored}
					onClick={onToggleColors}
				>
					<Palette />
				</IconButton>
				<IconButton
					label={t(`layer.toggleVisibility.${visible ? 'hide' : 'show'}`)}
					aria-description={name}
					onClick={() => onChange({ visible: !visible })}
				>
					{visible ? <Eye /> : <EyeOff />}
				</IconButton>
				<IconButton
					label={t(`layer.toggleLock.${locked ? 'unlock' : 'lock'}`)}
					aria-description={name}
					onClick={() => onChange({ locked: !locked })}
					className={cn(locked && 'text-warning-ink')}
				>
					{locked ? <Lock /> : <LockOpen />}
				</IconButton>
				{onDelete && (
					<IconButton
						label={t('layer.delete.tooltip')}
						aria-description={name}
						onClick={onDelete}
						className="opacity-0 focus-visible:opacity-100 group-hover:opacity-100"
					>
						<Trash2 />
					</IconButton>
				)}
			</div>
			{isRecolored && (
				<div className="px-2 pb-1.5">
					<LayerColorPicker
						color={color}
						onPreview={setPassedColor}
						onPick={(color) => {
							// The preview has to end here. If it stayed, it would hide the stored
							// colour, and a later change such as an undo wouldn't show in this
							// row.
							setPassedColor(undefined)
							onChange({ color })
						}}
					/>
				</div>
			)}
		</li>
	)
}
