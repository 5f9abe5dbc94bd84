import { Pencil, Trash2 } from 'lucide-react'
import type { KeyboardEvent, PointerEvent, ReactNode } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { IconButton, passFocusOn } from '../../ui'
import { NameInput } from './NameInput'

export interface EntryRowProps {
	id: string
	name: string
	/** What an entry without a name is called. */
	unnamed: string
	isActive: boolean
	icon?: ReactNode
	tooltip?: string
	deleteLabel: string
	onPick(): void
	isRenamed: boolean
	setRenamed(isRenamed: boolean): void
	onRename?(name: string): void
	onDelete?(): void
	isDragged: boolean
	/** Absent while there is nothing to reorder. */
	onDragStart?(event: PointerEvent): void
	onKeyDown(event: KeyboardEvent): void
}

/** The keys that rename a row and move it up and down, for `aria-keyshortcuts`. */
export const ROW_KEYS = 'F2 Alt+ArrowUp Alt+ArrowDown'

export function EntryRow(props: EntryRowProps) {
	const { name, unnamed, isActive, icon, tooltip, onPick, isRenamed, setRenamed, onRename, onDelete } = props
	const { t } = useLocale()
	return (
		<div
			ref={passFocusOn}
			data-entry-id={props.id}
			onPointerDown={isRenamed ? undefined : props.onDragStart}
			className={cn(
				'group flex min-h-[30px] items-center gap-1 rounded-md pr-1 transition-colors',
				isActive ? 'bg-accent text-accent-foreground' : 'hover:bg-accent/60',
				// The dragged row ignores the pointer, so that the row below it is found, and the release is no click on it.
				props.isDragged && 'pointer-events-none outline-2 outline-focus',
			)}
		>
			{isRenamed && onRename ? (
				<NameInput name={name} placeholder={unnamed} onCommit={onRename} onClose={() => setRenamed(false)} />
			) : (
				<>
					<button
						type="button"
						data-name-button
						aria-current={isActive || undefined}
						aria-keyshortcuts={ROW_KEYS}
						data-tooltip={tooltip}
						onClick={onPick}
						onKeyDown={(event) => (event.key === 'F2' ? setRenamed(true) : props.onKeyDown(event))}
						className="flex min-w-0 flex-1 items-center gap-1.5 self-stretch rounded-md px-2 text-left focus-visible:-outline-offset-2"
					>
						{icon}
						<span className="truncate">{name || unnamed}</span>
					</button>
					<span className="sr-only flex gap-0.5 group-hover:not-sr-only group-has-focus-visible:not-sr-only">
						{onRename && (
							<IconButton
								size="sm"
								label={t('canvasSwitcher.rename', { name: name || unnamed })}
								onClick={() => setRenamed(true)}
							>
								<Pencil size={14} />
							</IconButton>
						)}
						{onDelete && (
							<IconButton size="sm" label={props.deleteLabel} onClick={onDelete}>
								<Trash2 size={14} />
							</IconButton>
						)}
					</span>
				</>
			)}
		</div>
	)
}
