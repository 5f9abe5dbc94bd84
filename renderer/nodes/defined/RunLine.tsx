/*
 * Shows a progress bar with a text while the node is running, and hands over to `NodeFailure`
 * otherwise.
 */
import type { CanvasNode } from '#shared'
import { delayReason, delayText, useLocale } from '../../core/locale'
import { Progress } from '../../ui'
import { NodeFailure } from '../bodies/NodeFailure'
import { isRunning, useRunDelay, useRunProgress } from '../generation/runs'

/**
 * Keeps a bar that has just started visible: a progress of 0 is drawn as 4, but 50 stays 50.
 */
const LEAST_SHOWN = 4

/** How the node's job stands, or why the last one has failed. */
export function RunLine({ node }: { node: CanvasNode }) {
	const { t, locale } = useLocale()
	const progress = useRunProgress(node.id)
	const delay = useRunDelay(node.id)
	if (isRunning(node)) {
		// A delay replaces the usual text, and its reason, if there is one, gets a line of its
		// own.
		const text = delay ? delayText(delay, locale) : t('canvas.generating')
		const reason = delay && delayReason(delay, locale)
		return (
			<div className="grid gap-1.5 text-center text-xs">
				<Progress label={text} value={Math.max(LEAST_SHOWN, progress)} />
				{text}
				{reason && <p className="break-words text-muted-foreground">{reason}</p>}
			</div>
		)
	}
	return <NodeFailure node={node} className="text-xs" />
}
