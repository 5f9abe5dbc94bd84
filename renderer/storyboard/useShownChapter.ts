import type { CanvasNode, OutlineTreeItem } from '#shared'
import { textOf } from '../nodes/nodeFields'
import { changeStoryNode } from './changeStoryNode'
import { boundChapter, isFlat } from './chapters'
import { setPanelState, usePanelState } from './parseRun'

/** Which chapter a node shows: the one that it is bound to, else the one that was picked last. */
export function useShownChapter(node: CanvasNode, roots: readonly OutlineTreeItem[]) {
	const { chapter = 0 } = usePanelState(node.id)
	const scopeKey = textOf(node.data?.scopeKey)
	const bound = boundChapter(node, roots)
	const active = chapter < roots.length ? chapter : 0
	return {
		shown: bound >= 0 ? bound : active,
		bound,
		/** The title of the chapter that the node is bound to, if that chapter isn't found any more. */
		stale: scopeKey && !isFlat(roots) && bound < 0 ? (textOf(node.data?.scopeTitle) ?? scopeKey) : undefined,
		pick: (index: number) => setPanelState(node.id, { chapter: index }),
		bind: () => changeStoryNode(node.id, { scopeKey: roots[active]?.key, scopeTitle: roots[active]?.title }),
		unbind: () => changeStoryNode(node.id, { scopeKey: undefined, scopeTitle: undefined }),
	}
}
export type ShownChapter = ReturnType<typeof useShownChapter>
