import { useShallow } from 'zustand/react/shallow'
import type { CanvasNode, CostQuote } from '#shared'
import { useCanvas } from '../../canvas/store'
import { queryEntry, useAnswer } from '../../core/answers'
import { generationOf, kindOfNode } from '../kinds/nodeKinds'
import { sourceNodes } from '../references/upstreamAssets'
import { quoteRetry } from './runs'

interface Retry {
	nodeId: string
	failedJobId: unknown
	/** What the node would order now. */
	request?: object
}

const priceOfRetry = queryEntry('jobs.estimateCost.ofRetry', ({ nodeId }: Retry) => quoteRetry(nodeId))

/** What a retry of the node's failed generation would cost. `undefined` until that is read. */
export function useRetryPrice(node: CanvasNode): CostQuote | null | undefined {
	// Renders again when a source changes, because references may cost too.
	useCanvas(useShallow((board) => sourceNodes(node.id, board)))
	const request = generationOf(kindOfNode(node))?.order(node, useCanvas.getState()).request
	const retry = { nodeId: node.id, failedJobId: node.data?.failedJobId, request }
	return useAnswer({ ...priceOfRetry.queryOptions(retry), gcTime: 0 }).data
}
