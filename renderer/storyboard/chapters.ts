import type { CanvasNode, OutlineTreeItem } from '#shared'
import { textOf } from '../nodes/nodeFields'

type Roots = readonly OutlineTreeItem[]

/** Whether a screenplay has no chapters. Each root is then a scene. */
export const isFlat = (roots: Roots): boolean => roots.length > 0 && roots.every(({ scene }) => scene !== null)

/** The index of the chapter that a node is bound to. -1 if there is none, or if that chapter isn't found any more. */
export function boundChapter({ data }: CanvasNode, roots: Roots): number {
	const scopeKey = textOf(data?.scopeKey)
	if (!scopeKey || isFlat(roots)) return -1
	const title = textOf(data?.scopeTitle) ?? ''
	// Looks for the key and the title together, because two seasons may each have an "Episode 1".
	const own = roots.findIndex((root) => root.key === scopeKey && root.title === title)
	// Falls back to the title, because the key changes when another chapter is put before this one.
	return own < 0 && title ? roots.findIndex((root) => root.title === title) : own
}

export const scenesIn = ({ scene, children }: OutlineTreeItem): string[] => [
	...(scene ? [scene.sceneId] : []),
	...children.flatMap(scenesIn),
]
