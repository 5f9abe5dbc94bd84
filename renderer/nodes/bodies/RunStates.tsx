import { RotateCw } from 'lucide-react'
import type { ReactNode } from 'react'
import type { CanvasNode } from '#shared'
import { useLocale } from '../../app/locale'
import { Button, Progress } from '../../ui'
import { retryRun, useRunProgress } from '../generation/runs'
import { KeepEvents } from './KeepEvents'

/** The centre of a node that has nothing to show yet. */
export function EmptyBody({ children }: { children: ReactNode }) {
	return (
		<div className="grid h-full place-items-center text-muted-foreground/60 [&>svg]:size-8 [&>svg]:stroke-[1.5]">
			{children}
		</div>
	)
}

export function RunningBody({ nodeId }: { nodeId: string }) {
	const progress = useRunProgress(nodeId)
	const { t } = useLocale()
	const text = t('video.generating', { progress })
	return (
		<div className="flex h-full flex-col items-center justify-center gap-2.5">
			<span className="font-semibold text-sm tabular-nums">{text}</span>
			<Progress label={text} value={progress} className="w-3/4" />
		</div>
	)
}

/** Over the result that a node has while it makes the next one. */
export function ProgressBadge({ nodeId }: { nodeId: string }) {
	const progress = useRunProgress(nodeId)
	const { t } = useLocale()
	return (
		<span className="absolute right-2 bottom-2 rounded-md bg-black/60 px-2 py-1 font-medium text-white text-xs tabular-nums">
			{t('video.generating', { progress })}
		</span>
	)
}

export function FailedBody({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const error = node.data?.error
	return (
		<div className="flex h-full flex-col gap-2.5">
			<div className="truncate font-semibold">{node.label}</div>
			<KeepEvents
				role="alert"
				className="min-h-0 cursor-text select-text overflow-y-auto break-words rounded-md bg-destructive/15 p-2.5 text-destructive text-xs"
			>
				{typeof error === 'string' && error ? error : t('video.generateFailed')}
			</KeepEvents>
			<KeepEvents>
				<Button className="w-full" onClick={() => void retryRun(node.id)}>
					<RotateCw />
					{t('canvas.node.body.error.retry')}
				</Button>
			</KeepEvents>
		</div>
	)
}
