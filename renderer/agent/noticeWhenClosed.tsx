import { showAgent } from '../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { useLocale } from '../core/locale'
import { endToast, toast } from '../ui'
import { ShowButton } from './ShowButton'
import { useAgent, waits } from './useAgent'

const TOAST_ID = 'agent.waits'
const SHOWN_MS = 8000

/**
 * Shows a notice when the agent waits for an answer while its panel is closed. After some seconds, a dot in the toolbar
 * takes its place. The returned function ends this.
 */
export function noticeWhenClosed(): () => void {
	let asked = 0
	let timer: ReturnType<typeof setTimeout> | undefined
	const stopSaying = (isAgentWaiting: boolean) => {
		clearTimeout(timer)
		endToast(TOAST_ID)
		if (useWorkspace.getState().isAgentWaiting !== isAgentWaiting) useWorkspace.setState({ isAgentWaiting })
	}
	const follow = () => {
		const { isAgentOpen } = useWorkspace.getState()
		const questions = isAgentOpen ? 0 : useAgent.getState().entries.filter(waits).length
		const isAnother = questions > asked
		if (isAnother) {
			clearTimeout(timer)
			toast(<Text />, 'info', { id: TOAST_ID, lasts: true, action: <ShowButton onClick={showAgent} /> })
			timer = setTimeout(() => stopSaying(true), SHOWN_MS)
		} else if (questions === 0 && asked > 0) stopSaying(false)
		asked = questions
	}
	const stops = [useAgent.subscribe(follow), useWorkspace.subscribe(follow)]
	return () => {
		for (const stop of stops) stop()
		stopSaying(false)
	}
}

const Text = () => useLocale().t('agent.waits')
