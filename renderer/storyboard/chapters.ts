import type { CanvasNode, OutlineTreeItem } from '#shared'
import { textOf } from '../nodes/nodeFields'

type Roots = readonly OutlineTreeItem[]

/** Without chapters each root is a scene. */
export const isFlat = (roots: Roots): boolean => roots.length > 0 && roots.every(({ scene }) => scene !== null)

/** The place of the chapter that a node is bound to; -1 for none, and for one that is no more. */
export function boundChapter({ data }: CanvasNode, roots: Roots): number {
	const scopeKey = textOf(data?.scopeKey)
	if (!scopeKey || isFlat(roots)) return -1
	const title = textOf(data?.scopeTitle) ?? ''
	// Each season may have a first episode.
	const own = roots.findIndex((root) => root.key === scopeKey && root.title === title)
	// Another one may have been put before it.
	return own < 0 && title ? roots.findIndex((root) => root.title === title) : own
}

export const scenesIn = ({ scene, children }: OutlineTreeItem): string[] => [
	...(scene ? [scene.sceneId] : []),
	...children.flatMap(scenesIn),
]
