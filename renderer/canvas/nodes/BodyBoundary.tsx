/*
 * Catches errors thrown while its children render and shows a message in their place, with buttons
 * to retry or remove. The flag in the state picks between the two, and the buttons call the
 * callbacks from the props.
 */
import { Component, type ReactNode } from 'react'
import { useLocale } from '../../app/locale'
import { Button } from '../../ui'

interface BodyBoundaryProps {
	onRetry(): void
	onRemove(): void
	children: ReactNode
}

/** Keeps a body that throws to itself: its node can still be moved, named, wired and removed. */
export class BodyBoundary extends Component<BodyBoundaryProps, { hasFailed: boolean }> {
	override state = { hasFailed: false }

	/**
	 * React calls this when something below throws while rendering, then renders again with the
	 * returned state. Nothing here sets the flag back, so a retry has to mount a new boundary, for
	 * example through a changed `key`.
	 */
	static getDerivedStateFromError() {
		return { hasFailed: true }
	}

	override render() {
		return this.state.hasFailed ? <FailedBody {...this.props} /> : this.props.children
	}
}

function FailedBody({ onRetry, onRemove }: BodyBoundaryProps) {
	const { t } = useLocale()
	return (
		<div className="flex h-full flex-col items-center justify-center gap-2 rounded-md border border-dashed p-2 text-center text-xs">
			{t('canvas.node.body.error.fallback')}
			<div className="flex gap-1.5">
				<Button size="sm" onClick={onRetry}>
					{t('canvas.node.body.error.retry')}
				</Button>
				<Button size="sm" look="quiet" onClick={onRemove}>
					{t('canvas.node.body.error.remove')}
				</Button>
			</div>
		</div>
	)
}
