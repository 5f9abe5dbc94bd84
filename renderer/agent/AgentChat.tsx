import { cn } from '#shared'
import { AgentEmptyState } from './AgentEmptyState'
import { AgentHeader } from './AgentHeader'
import { Composer } from './Composer'
import { Transcript } from './Transcript'
import { useAgent } from './useAgent'

/** The content of the agent panel. The chat is shown even if no agent runs, because plans may wait there. */
export function AgentChat() {
	const isBound = useAgent((agent) => agent.session !== undefined)
	const hasChat = useAgent((agent) => agent.entries.length > 0)
	return (
		<>
			<AgentHeader />
			{(isBound || hasChat) && <Transcript />}
			{isBound ? (
				<Composer />
			) : (
				<div className={cn('grid grid-cols-1 p-3', hasChat ? 'border-t' : 'flex-1 content-center')}>
					<AgentEmptyState />
				</div>
			)}
		</>
	)
}
