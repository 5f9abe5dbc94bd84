/*
 * Draws a collapsible list of uploads from its props alone: the rows, and whether the list is
 * open, belong to the caller. The header counts the uploads and toggles the list, whose box gets a
 * height worked out from the number of rows. A row turns the status of its record into a text, a
 * bar colour and, while the upload is active, a cancel button that hands the upload's id back to
 * the caller.
 */
import { ChevronDown, X } from 'lucide-react'
import { cn } from '#shared'
import { formatBytes } from '../../core/formatBytes'
import { translateReason, useLocale } from '../../core/locale'
import { Button, GridInSight, IconButton, Progress } from '../../ui'
import { isActive, type TransferRecord } from './useTransfers'

/**
 * Sets both the grid's rows and the height of the box around them, so the two agree. With 3
 * uploads the box is 3 * 30 + 8 = 98 px high; from 5 on it stays at 158 px.
 */
const ROW_HEIGHT_PX = 30
const MOST_ROWS_IN_SIGHT = 5

interface TransferTrayProps {
	transfers: readonly TransferRecord[]
	active: number
	open: boolean
	onToggle(): void
	onCancel(uploadId: string): void
	onClearFinished(): void
}

/** Shows the progress of uploads. Without uploads the tray is closed completely. */
export function TransferTray({ transfers, active, open, onToggle, onCancel, onClearFinished }: TransferTrayProps) {
	const { t } = useLocale()
	// At 0 the header stays mounted, so the closing can be animated, and `inert` keeps its hidden
	// buttons from taking the focus.
	const count = transfers.length
	return (
		<div
			inert={count === 0}
			className={cn(
				'grid transition-[grid-template-rows] ease-[cubic-bezier(0.23,1,0.32,1)] motion-reduce:transition-none',
				count === 0 ? 'grid-rows-[0fr] duration-[140ms]' : 'grid-rows-[1fr] duration-200',
			)}
		>
			<div className="min-h-0 overflow-hidden">
				<div className="flex items-center justify-between border-t px-3 py-1.5">
					<Button look="quiet" size="sm" aria-expanded={open} onClick={onToggle} className="tabular-nums">
						{active > 0 ? t('transferTray.titleActive', { count: active }) : t('transferTray.title', { count })}
						<ChevronDown className={cn('transition-transform', !open && 'rotate-180')} />
					</Button>
					{active < count && (
						<Button look="quiet" size="sm" onClick={onClearFinished}>
							{t('transferTray.clearCompleted')}
						</Button>
					)}
				</div>
				{open && count > 0 && (
					<div style={{ height: Math.min(count, MOST_ROWS_IN_SIGHT) * ROW_HEIGHT_PX + 8 }}>
						<GridInSight
							label={t('transferTray.label')}
							items={transfers}
							keyOf={({ uploadId }) => uploadId}
							minColumnWidth={1}
							maxColumns={1}
							rowHeight={() => ROW_HEIGHT_PX}
							className="h-full px-4 pb-2"
						>
							{(transfer) => <TransferRow transfer={transfer} onCancel={onCancel} />}
						</GridInSight>
					</div>
				)}
			</div>
		</div>
	)
}

/**
 * Has no entry for `uploading`, which shows its percentage and size instead, so that status must
 * be ruled out before a lookup.
 */
const STATUS_TEXTS = {
	queued: 'transferTray.queued',
	done: 'transferTray.completed',
	error: 'transferTray.failed',
	cancelled: 'transferTray.cancelled',
} as const

const BAR_LOOKS = {
	queued: '',
	uploading: '',
	done: '[&>*]:bg-success',
	error: '[&>*]:bg-destructive',
	cancelled: '[&>*]:bg-muted-foreground',
}

interface TransferRowProps {
	transfer: TransferRecord
	onCancel(uploadId: string): void
}

function TransferRow({ transfer, onCancel }: TransferRowProps) {
	const { t, locale } = useLocale()
	const { uploadId, name, loaded, total, status, message } = transfer
	// A total of 0 gives 0 instead of dividing by zero, and the cap holds if more is loaded than
	// announced. 3 of 9 bytes give 33.
	const percent = total > 0 ? Math.min(100, Math.round((loaded / total) * 100)) : 0
	const state = status === 'uploading' ? `${percent}% · ${formatBytes(loaded)}` : t(STATUS_TEXTS[status])
	// Not only failures have a reason: an upload that is under way carries one during an outage.
	const reason = message && translateReason(message, locale)
	return (
		<div className="grid h-full grid-cols-[minmax(0,2fr)_minmax(0,1fr)_minmax(0,1.5fr)_24px] items-center gap-3 text-xs">
			<span className="truncate" data-tooltip={name}>
				{name}
			</span>
			<Progress label={name} value={status === 'done' ? 100 : percent} className={BAR_LOOKS[status]} />
			<span
				data-tooltip={reason}
				className={cn('truncate tabular-nums', status === 'error' ? 'text-destructive-ink' : 'text-muted-foreground')}
			>
				{reason ? `${state} · ${reason}` : state}
			</span>
			{isActive(transfer) && (
				<IconButton size="sm" label={t('transferTray.cancel')} onClick={() => onCancel(uploadId)}>
					<X />
				</IconButton>
			)}
		</div>
	)
}
