import type { CanvasNode } from '#shared'
import { useLocale } from '../../core/locale'
import { FailureLine, type FailureLineProps } from '../../frame/windows/FailureLine'
import { textOf } from '../nodeFields'

interface NodeFailureProps extends Pick<FailureLineProps, 'boxed' | 'way' | 'className'> {
	node: CanvasNode
}

/** Why the node's last run has failed, if it has. Not announced to screen readers here, because `runs.ts` does that. */
export function NodeFailure({ node: { data }, ...line }: NodeFailureProps) {
	const { t } = useLocale()
	if (data?.status !== 'failed') return null
	return (
		<FailureLine isAnnounced {...line}>
			{textOf(data.error) ?? t('video.generateFailed')}
		</FailureLine>
	)
}
