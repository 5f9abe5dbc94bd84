import { lazy, Suspense, useEffect } from 'react'
import { closeAgent } from '../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { useLocale } from '../core/locale'
import { FloatingPanel } from '../ui'
import { allowFiles, takeFiles } from './attachments'
import { followAgent } from './followAgent'
import { noticeWhenClosed } from './noticeWhenClosed'

/** Read when somebody opens it: a start has no use for it. */
const AgentChat = lazy(() => import('./AgentChat').then((chat) => ({ default: chat.AgentChat })))

/** Where people talk with the agent of the open canvas, beside that canvas. */
export function AgentChatPanel() {
	const { t } = useLocale()
	const isOpen = useWorkspace((workspace) => workspace.isAgentOpen)
	useEffect(followAgent, [])
	useEffect(noticeWhenClosed, [])
	if (!isOpen) return null
	return (
		<FloatingPanel
			label={t('agent.title')}
			onClose={closeAgent}
			data-side-panel
			onDragOver={allowFiles}
			onDrop={takeFiles}
			// In narrower windows it would cover the end of the toolbar, and with it its own button.
			className="right-3 bottom-3 h-[66%] w-[380px] animate-slide-in max-[1560px]:bottom-above-toolbar"
		>
			<Suspense>
				<AgentChat />
			</Suspense>
		</FloatingPanel>
	)
}
