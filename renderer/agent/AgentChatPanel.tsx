import { lazy, Suspense, useEffect } from 'react'
import { closeAgent } from '../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { useLocale } from '../core/locale'
import { FloatingPanel } from '../ui'
import { allowFiles, takeFiles } from './attachments'
import { followAgent } from './followAgent'
import { noticeWhenClosed } from './noticeWhenClosed'

/** Loaded when the panel is first opened, because the app doesn't need it at its start. */
const AgentChat = lazy(() => import('./AgentChat').then((chat) => ({ default: chat.AgentChat })))

/** The panel beside the canvas in which the user talks with the agent of that canvas. */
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
			// In narrower windows the panel ends above the toolbar, so that it doesn't cover the button that closes it.
			className="right-3 bottom-3 h-[66%] w-[380px] animate-slide-in max-[1560px]:bottom-above-toolbar"
		>
			<Suspense>
				<AgentChat />
			</Suspense>
		</FloatingPanel>
	)
}
