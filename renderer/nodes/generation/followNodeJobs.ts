import type { CanvasNode, JobRecord } from '#shared'
import { useCanvas } from '../../canvas/store'
import { sentOrder } from './orderInNode'
import { watchJob } from './watchJob'

interface NodeJobs {
	/** The job that the node waits for, if it waits for one. */
	jobOf(node: CanvasNode): string | undefined
	/** Never called before `followNodeJobs` has returned. */
	onNews(nodeId: string, jobId: string, job: JobRecord | null): void
	/** Called when the node's job is no longer watched. */
	onEnd(nodeId: string): void
}

/** Watches the jobs of the open canvas's nodes, on screen or not. The returned function ends that. */
export function followNodeJobs({ jobOf, onNews, onEnd }: NodeJobs): () => void {
	const watches = new Map<string, { jobId: string; stop(): void }>()

	const end = (nodeId: string) => {
		watches.get(nodeId)?.stop()
		watches.delete(nodeId)
		onEnd(nodeId)
	}
	const follow = () => {
		const awaited = new Map<string, string>()
		for (const node of useCanvas.getState().nodes) {
			const jobId = jobOf(node)
			if (jobId !== undefined) awaited.set(node.id, jobId)
		}
		for (const [nodeId, { jobId }] of watches) if (awaited.get(nodeId) !== jobId) end(nodeId)
		for (const [nodeId, jobId] of awaited) {
			if (watches.has(nodeId)) continue
			// `watchJob` reports asynchronously, so the watch is stored before the first call of `onNews`.
			const stop = watchJob(jobId, (job) => onNews(nodeId, jobId, job), sentOrder(jobId))
			watches.set(nodeId, { jobId, stop })
		}
	}

	follow()
	const unsubscribe = useCanvas.subscribe((now, before) => now.nodes !== before.nodes && follow())
	return () => {
		unsubscribe()
		for (const nodeId of [...watches.keys()]) end(nodeId)
	}
}
