import type { CanvasNode } from '#shared'
import { useCanvas } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { askAgain } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { onJobEvents } from '../../core/jobEvents'
import { textOf, withData } from '../nodeFields'

const failedJobOf = ({ data }: CanvasNode): string | undefined =>
	data?.status === 'failed' ? textOf(data.failedJobId) : undefined

/**
 * When the user retries a failed job in the job records, the job's node shows that it is running again. Jobs that were
 * retried while another canvas was open are noticed too. The returned function ends that.
 */
export function followRetries(): () => void {
	const known = new Set<string>()
	const look = () => {
		for (const node of useCanvas.getState().nodes) {
			const jobId = failedJobOf(node)
			if (!jobId || known.has(jobId)) continue
			known.add(jobId)
			void takeUp(node.id, jobId)
		}
	}
	look()
	const stops = [
		useCanvas.subscribe((now, before) => now.nodes !== before.nodes && look()),
		onJobEvents((events) => {
			const changed = [...events.keys()].filter((jobId) => known.delete(jobId))
			if (changed.length === 0) return
			look()
			// The retry may have found that the paid result is lost, so that the next one costs again.
			askAgain(['jobs', 'estimateCost', 'ofRetry'])
		}),
	]
	return () => {
		for (const stop of stops) stop()
	}
}

async function takeUp(nodeId: string, jobId: string): Promise<void> {
	const job = await ipcClient.jobs.get.invoke(jobId).catch(() => undefined)
	if (!job || job.status === 'failed') return
	// `requestMark` is removed, because the user may have changed the job's input in the records.
	const running = { status: 'active', jobId, failedJobId: undefined, requestMark: undefined, error: undefined }
	amendNode(nodeId, (node) => (failedJobOf(node) === jobId ? { ...node, ...withData(node, running) } : node))
}
