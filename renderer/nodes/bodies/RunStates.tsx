import { RotateCw, Settings, X } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type CanvasNode, cn, nodeDisplayName } from '#shared'
import { useCanvas } from '../../canvas/store'
import { delayReason, delayText, translateReason, useLocale } from '../../core/locale'
import { MendLink } from '../../frame/windows/MendLink'
import { wayToMend } from '../../frame/windows/wayToMend'
import { Button, type ButtonProps, Progress, Spinner } from '../../ui'
import { stopNodeUpload, useNodeUpload } from '../assets/nodeUploads'
import {
	cancelRun,
	dismissFailure,
	isRunning,
	isWaiting,
	retryRun,
	useRunDelay,
	useRunProgress,
} from '../generation/runs'
import { sourcesAtWork } from '../generation/sources'
import { useSuccessor } from '../generation/successor'
import { useRetryPrice } from '../generation/useRetryPrice'
import { textOf } from '../nodeFields'
import { QuotedPrice } from '../overlay/OrderPrice'
import { KeepEvents } from './KeepEvents'
import { SuccessorButton } from './SuccessorButton'

/** What a node shows until it has results; the icon says of which kind they will be. */
export function BodyWithoutResults({ node, icon }: { node: CanvasNode; icon: ReactNode }) {
	const work = useWork(node)
	const { isBusy } = useNodeUpload(node.id)
	if (work) return <WorkingBody work={work} />
	if (node.data?.status === 'failed') return <FailedBody node={node} />
	const prompt = textOf(node.data?.prompt)
	return (
		<EmptyBody>
			{isBusy ? <Spinner /> : icon}
			{prompt && <PromptLines height={node.height}>{prompt}</PromptLines>}
		</EmptyBody>
	)
}

const LINE_PX = 16
/** The padding, the icon and the gap. */
const AROUND_LINES_PX = 64

/** The node's prompt, cut off after as many whole lines as there is room for. */
const PromptLines = ({ height, children }: { height: number; children: string }) => (
	<p
		className="line-clamp-(--lines) text-center text-xs leading-4"
		style={{ '--lines': Math.max(1, Math.floor((height - AROUND_LINES_PX) / LINE_PX)) } as CSSProperties}
	>
		{children}
	</p>
)

/** The centre of a node that has nothing to show yet. */
function EmptyBody({ children }: { children: ReactNode }) {
	return (
		<div className="grid h-full place-content-center place-items-center gap-2 text-muted-foreground [&>svg]:size-8 [&>svg]:stroke-[1.5] [&>svg]:opacity-60">
			{children}
		</div>
	)
}

interface Work {
	text: string
	/** Why the work is held up. */
	reason?: string
	/** The same reason as the job has it, not translated. `MendLink` finds the right settings by it. */
	delay?: string
	/** In percent. */
	progress?: number
	stop(): void
}

/** The upload to a bucket or the generation that is running for the node. */
export function useWork(node: CanvasNode): Work | undefined {
	const { id } = node
	const { t, locale } = useLocale()
	const { progress, outage } = useNodeUpload(id)
	const run = useProgressText(node)
	if (progress !== undefined) {
		const text = t(outage ? 'canvas.uploadInterrupted' : 'canvas.uploadingPercent', { progress })
		const reason = outage && translateReason(outage, locale)
		return { text, reason, progress, stop: () => stopNodeUpload(id) }
	}
	return isRunning(node) ? { ...run, stop: () => void cancelRun(id) } : undefined
}

/** Leaves out a progress of 0 %, because many vendors report none until they are done. */
function useProgressText(node: CanvasNode): Omit<Work, 'stop'> {
	const { t, locale } = useLocale()
	const progress = useRunProgress(node.id)
	const delay = useRunDelay(node.id)
	const awaited = useCanvas(
		useShallow((board) => (isWaiting(node) ? sourcesAtWork(node.id, board).map(nodeDisplayName) : [])),
	)
	if (isWaiting(node)) {
		const names = awaited.join(t('node.publish.and'))
		return { text: names ? t('canvas.waitingFor', { names }) : t('canvas.waitingForInputs') }
	}
	if (delay) return { text: delayText(delay, locale), reason: delayReason(delay, locale), delay }
	return progress > 0 ? { text: t('video.generating', { progress }), progress } : { text: t('canvas.generating') }
}

export function WorkingBody({ work: { text, reason, delay, progress, stop } }: { work: Work }) {
	const { t } = useLocale()
	return (
		<div className="flex h-full flex-col items-center justify-center gap-2.5">
			<div data-tooltip={reason} className="min-h-0 overflow-hidden text-balance break-words text-center">
				<p className="line-clamp-3 font-semibold text-sm tabular-nums">{text}</p>
				{reason && <p className="mt-1 line-clamp-6 text-muted-foreground text-xs">{reason}</p>}
			</div>
			<Progress label={text} value={progress} className="w-3/4" />
			<KeepEvents className="flex items-center gap-2">
				<MendLink why={delay} />
				<Button size="sm" look="quiet" className="text-muted-foreground" onClick={stop}>
					{t('common.cancel')}
				</Button>
			</KeepEvents>
		</div>
	)
}

/**
 * Lies over a node's results. Shows how far the next ones are, or why the last run failed or made fewer than ordered.
 */
export function RunNotice({ node }: { node: CanvasNode }) {
	const work = useWork(node)
	if (work) return <WorkBadge work={work} />
	const { status, error } = node.data ?? {}
	return status === 'failed' || (status === 'completed' && error) ? <FailureNotice node={node} /> : null
}

export function WorkBadge({ work: { text, reason, stop } }: { work: Work }) {
	const { t } = useLocale()
	return (
		// At the top, because the controls of a film are at the bottom.
		<KeepEvents className="absolute top-2 right-2 flex min-h-7 max-w-[calc(100%-1rem)] items-start gap-1 rounded-md bg-black/60 pl-2 font-medium text-white text-xs tabular-nums">
			<div data-tooltip={reason ?? text} className="min-w-0 py-1.5">
				<p className="truncate">{text}</p>
				{reason && <p className="mt-0.5 line-clamp-3 break-words font-normal">{reason}</p>}
			</div>
			<button
				type="button"
				aria-label={t('common.cancel')}
				data-tooltip={t('common.cancel')}
				onClick={stop}
				className="grid size-7 shrink-0 cursor-pointer place-items-center [&>svg]:size-3.5"
			>
				<X />
			</button>
		</KeepEvents>
	)
}

function FailureNotice({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	return (
		// In a small node, the notice may cover more of the picture, because the reason and the buttons need that room.
		<div className="@container absolute inset-x-2 bottom-2 flex max-h-[max(70%,min(100%-1rem,10rem))] flex-col gap-1.5 rounded-md border bg-popover p-2">
			<Reason node={node} />
			<KeepEvents className="flex flex-wrap items-center justify-end gap-1.5">
				<Button size="sm" look="quiet" onClick={() => dismissFailure(node.id)}>
					{t('common.close')}
				</Button>
				<MendButton node={node} size="sm" className="@max-[180px]:order-first" />
				{node.data?.status === 'failed' && <RetryButton node={node} size="sm" className="min-w-0 max-w-full" />}
			</KeepEvents>
		</div>
	)
}

/** In nodes lower than this, the buttons are beside the name. That leaves more room for the error below. */
const LOW_PX = 160

function FailedBody({ node }: { node: CanvasNode }) {
	const isLow = node.height < LOW_PX
	const shape = isLow ? ({ size: 'sm' } as const) : { className: 'min-w-0 max-w-full grow' }
	const ways = (
		<KeepEvents
			// Beside two buttons, a narrow line only has room for the first letters of the price.
			className={cn('flex min-w-0 items-center gap-1.5', isLow ? '@max-xs:[&>button~button~span]:hidden' : 'flex-wrap')}
		>
			<MendButton node={node} {...shape} />
			<RetryButton node={node} {...shape} />
		</KeepEvents>
	)
	return (
		<div className="@container flex h-full flex-col gap-2.5">
			<div className="flex items-center justify-between gap-2">
				<span className="min-w-10 truncate font-semibold">{nodeDisplayName(node)}</span>
				{isLow && ways}
			</div>
			<div className="min-h-0 overflow-y-auto rounded-md bg-destructive/15 p-2.5">
				<Reason node={node} />
			</div>
			{!isLow && ways}
		</div>
	)
}

/**
 * Why the run has failed. The user can select and copy the text. A click without a selection reaches the canvas and
 * selects the node, because its prompt may have to change.
 */
function Reason({ node }: { node: CanvasNode }) {
	const { t, locale } = useLocale()
	const error = node.data?.error
	return (
		// biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: the keyboard reaches the node by the canvas
		<div
			onPointerDown={(event) => event.stopPropagation()}
			onClick={(event) => {
				if (getSelection()?.isCollapsed === false) event.stopPropagation()
			}}
			className="min-h-0 cursor-text select-text overflow-y-auto break-words text-destructive-ink text-xs"
		>
			{typeof error === 'string' && error ? translateReason(error, locale) : t('video.generateFailed')}
		</div>
	)
}

type WayProps = { node: CanvasNode } & Pick<ButtonProps, 'size' | 'className'>

/** Opens the settings if the user can solve the problem there. Hidden if `RetryButton` offers another model. */
function MendButton({ node, ...props }: WayProps) {
	const { t } = useLocale()
	const mend = wayToMend(node.data?.error)
	const successor = useSuccessor(node)
	if (!mend || successor) return null
	return (
		<Button {...props} look="primary" onClick={mend}>
			<Settings />
			{t('node.overlay.openSettings.button')}
		</Button>
	)
}

function RetryButton({ node, ...props }: WayProps) {
	const { t } = useLocale()
	const successor = useSuccessor(node)
	// A retry with the old model would fail again, because the vendor or the user has removed it.
	if (successor) return <SuccessorButton {...props} node={node} successor={successor} />
	return (
		<>
			<Button {...props} onClick={() => void retryRun(node.id)}>
				<RotateCw />
				{t('canvas.node.body.error.retry')}
			</Button>
			<RetryPrice node={node} />
		</>
	)
}

const RetryPrice = ({ node }: { node: CanvasNode }) => (
	<QuotedPrice quote={useRetryPrice(node)} className="min-w-0 truncate" />
)
