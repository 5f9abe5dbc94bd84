import type { CanvasNode } from '#shared'
import { textOf } from '../nodes/nodeFields'
import type { SceneRecord } from './sceneRecords'

/** The scene that a node has open, as long as the screenplay has it. */
export function shownScene({ data }: CanvasNode, records: readonly Pick<SceneRecord, 'id'>[]): string | undefined {
	const scene = textOf(data?.activeScene)
	return records.some(({ id }) => id === scene) ? scene : undefined
}
