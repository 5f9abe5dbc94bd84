import { cn } from '#shared'
import { AgentEmptyState } from './AgentEmptyState'
import { AgentHeader } from './AgentHeader'
import { Composer } from './Composer'
import { Transcript } from './Transcript'
import { useAgent } from './useAgent'

/** What was said stays in sight while no agent runs, and with it the plans of others that wait for this canvas. */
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
