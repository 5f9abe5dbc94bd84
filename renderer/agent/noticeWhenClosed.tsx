import { showAgent } from '../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { useLocale } from '../core/locale'
import { Button, endToast, toast } from '../ui'
import { useAgent } from './useAgent'

const TOAST_ID = 'agent.waits'

/** Says that the agent waits for an answer while its panel is closed. The returned function ends that. */
export function noticeWhenClosed(): () => void {
	let isSaid = false
	const follow = () => {
		const isNeeded = !useWorkspace.getState().isAgentOpen && useAgent.getState().entries.some(waits)
		if (isNeeded === isSaid) return
		isSaid = isNeeded
		if (isNeeded) toast(<Text />, 'info', { id: TOAST_ID, lasts: true, action: <ShowButton /> })
		else endToast(TOAST_ID)
	}
	const stops = [useAgent.subscribe(follow), useWorkspace.subscribe(follow)]
	return () => {
		for (const stop of stops) stop()
		endToast(TOAST_ID)
	}
}

const waits = (item: ReturnType<typeof useAgent.getState>['entries'][number]): boolean =>
	(item.kind === 'plan' || item.kind === 'permission') && item.state === 'pending'

const Text = () => useLocale().t('agent.waits')

const ShowButton = () => (
	<Button size="sm" onClick={showAgent}>
		{useLocale().t('agent.waits.show')}
	</Button>
)
