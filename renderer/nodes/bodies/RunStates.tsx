import { RotateCw, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { type CanvasNode, cn, findReason } from '#shared'
import { delayText, knownName, translateReason, useLocale } from '../../core/locale'
import { openSettings } from '../../frame/windows/openSettings'
import { Button, type ButtonProps, Progress, Tooltip } from '../../ui'
import {
	cancelRun,
	dismissFailure,
	isRunning,
	isWaiting,
	retryRun,
	useRunDelay,
	useRunProgress,
} from '../generation/runs'
import { putInSuccessor, successorIn } from '../generation/successor'
import { textOf } from '../nodeFields'
import { KeepEvents } from './KeepEvents'

/** What a node shows until it has results; the icon says of which kind they will be. */
export function BodyWithoutResults({ node, icon }: { node: CanvasNode; icon: ReactNode }) {
	if (node.data?.status === 'failed') return <FailedBody node={node} />
	return isRunning(node) ? <RunningBody node={node} /> : <EmptyBody>{icon}</EmptyBody>
}

/** The centre of a node that has nothing to show yet. */
export function EmptyBody({ children }: { children: ReactNode }) {
	return (
		<div className="grid h-full place-items-center text-muted-foreground/60 [&>svg]:size-8 [&>svg]:stroke-[1.5]">
			{children}
		</div>
	)
}

/** Many services say nothing until they are done: "0 %" would look as if nothing happened. */
function useProgressText(node: CanvasNode): { text: string; reason?: string; progress?: number } {
	const { t, locale } = useLocale()
	const progress = useRunProgress(node.id)
	const delay = useRunDelay(node.id)
	if (isWaiting(node)) return { text: t('canvas.waitingForInputs') }
	if (delay) {
		const [text, reason] = [delayText(delay, locale), translateReason(delay, locale)]
		return text === reason ? { text } : { text, reason }
	}
	return progress > 0 ? { text: t('video.generating', { progress }), progress } : { text: t('canvas.generating') }
}

function RunningBody({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const { text, reason, progress } = useProgressText(node)
	return (
		<div className="flex h-full flex-col items-center justify-center gap-2.5">
			<span data-tooltip={reason} className="text-balance text-center font-semibold text-sm tabular-nums">
				{text}
			</span>
			<Progress label={text} value={progress} className="w-3/4" />
			<KeepEvents>
				<Button size="sm" look="quiet" className="text-muted-foreground" onClick={() => void cancelRun(node.id)}>
					{t('common.cancel')}
				</Button>
			</KeepEvents>
		</div>
	)
}

/** Over the results that a node has: how far it is with the next ones, or why there are none. */
export function RunNotice({ node }: { node: CanvasNode }) {
	if (isRunning(node)) return <ProgressBadge node={node} />
	return node.data?.status === 'failed' ? <FailureNotice node={node} /> : null
}

function ProgressBadge({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const { text } = useProgressText(node)
	return (
		// Clear of the controls of a film that plays.
		<KeepEvents className="absolute top-2 right-2 flex h-7 items-center gap-1 rounded-md bg-black/60 pl-2 font-medium text-white text-xs tabular-nums">
			{text}
			<Tooltip text={t('common.cancel')}>
				<button
					type="button"
					aria-label={t('common.cancel')}
					onClick={() => void cancelRun(node.id)}
					className="grid h-full w-7 cursor-pointer place-items-center [&>svg]:size-3.5"
				>
					<X />
				</button>
			</Tooltip>
		</KeepEvents>
	)
}

function FailureNotice({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	return (
		<div className="absolute inset-x-2 bottom-2 flex max-h-[70%] flex-col gap-1.5 rounded-md border bg-popover p-2">
			<Reason node={node} />
			<KeepEvents className="flex justify-end gap-1.5">
				<Button size="sm" look="quiet" onClick={() => dismissFailure(node.id)}>
					{t('common.close')}
				</Button>
				<AccountsButton node={node} size="sm" />
				<RetryButton node={node} size="sm" />
			</KeepEvents>
		</div>
	)
}

/** What a look at the account's site can mend. */
const OF_ACCOUNTS: (string | undefined)[] = [
	...['noAccount', 'sessionExpired', 'accountsDisabled', 'siteNoAccount', 'siteNotReady', 'siteNotFollowed'],
]

/** Leads to where people sign in, when that is why there is no result. */
function AccountsButton({ node, ...props }: { node: CanvasNode } & Pick<ButtonProps, 'size' | 'className'>) {
	const { t } = useLocale()
	const error = textOf(node.data?.error)
	if (!error || !OF_ACCOUNTS.includes(findReason(error)?.name)) return null
	return (
		<Button {...props} onClick={() => openSettings('web_accounts')}>
			{t('node.overlay.openSettings.button')}
		</Button>
	)
}

/** In lower nodes the button leaves its line to the reason. */
const LOW_PX = 160

function FailedBody({ node }: { node: CanvasNode }) {
	const isLow = node.height < LOW_PX
	const look = isLow ? ({ size: 'sm' } as const) : { className: 'grow' }
	const retry = (
		<KeepEvents className={cn('flex gap-1.5', isLow ? 'shrink-0' : 'flex-wrap')}>
			<AccountsButton node={node} {...look} />
			<RetryButton node={node} {...look} />
		</KeepEvents>
	)
	return (
		<div className="flex h-full flex-col gap-2.5">
			<div className="flex items-center justify-between gap-2">
				<span className="truncate font-semibold">{node.label}</span>
				{isLow && retry}
			</div>
			<div className="min-h-0 overflow-y-auto rounded-md bg-destructive/15 p-2.5">
				<Reason node={node} />
			</div>
			{!isLow && retry}
		</div>
	)
}

/** Its text can be selected and copied; a mere click selects the node, whose prompt may be what is to be changed. */
function Reason({ node }: { node: CanvasNode }) {
	const { t, locale } = useLocale()
	const error = node.data?.error
	return (
		// biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard reaches the node by the canvas
		<div
			role="alert"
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

function RetryButton({ node, ...props }: { node: CanvasNode } & Pick<ButtonProps, 'size' | 'className'>) {
	const { t } = useLocale()
	const nodeId = node.id
	const successor = successorIn(node.data?.error)
	// The model that is gone would only fail again.
	if (successor) {
		const text = t('node.overlay.useSuccessor', { model: knownName(successor) })
		const tryWithIt = () => {
			putInSuccessor(nodeId, successor)
			void retryRun(nodeId)
		}
		return (
			<Button {...props} look="primary" data-tooltip={text} onClick={tryWithIt}>
				<RotateCw />
				<span className="truncate">{text}</span>
			</Button>
		)
	}
	return (
		<Button {...props} onClick={() => void retryRun(nodeId)}>
			<RotateCw />
			{t('canvas.node.body.error.retry')}
		</Button>
	)
}
