import type { CanvasNode, OutlineTreeItem } from '#shared'
import { textOf } from '../nodes/nodeFields'
import { changeStoryNode } from './changeStoryNode'
import { setPanelState, usePanelState } from './parseRun'

/** Which chapter a node shows: the one that it is bound to, else the one that was picked last. */
export function useShownChapter(node: CanvasNode, roots: readonly OutlineTreeItem[], flat: boolean) {
	const { chapter = 0 } = usePanelState(node.id)
	const scopeKey = textOf(node.data?.scopeKey)
	const scopeTitle = textOf(node.data?.scopeTitle) ?? ''
	const isBound = ({ key, title }: OutlineTreeItem) => title === scopeTitle && (key === scopeKey || title !== '')
	// Another one may have been put before it.
	const bound = scopeKey && !flat ? roots.findIndex(isBound) : -1
	const active = chapter < roots.length ? chapter : 0
	return {
		shown: bound >= 0 ? bound : active,
		bound,
		/** The title of a chapter that the node is bound to and that is no more. */
		stale: scopeKey && !flat && bound < 0 ? (textOf(node.data?.scopeTitle) ?? scopeKey) : undefined,
		pick: (index: number) => setPanelState(node.id, { chapter: index }),
		bind: () => changeStoryNode(node.id, { scopeKey: roots[active]?.key, scopeTitle: roots[active]?.title }),
		unbind: () => changeStoryNode(node.id, { scopeKey: undefined, scopeTitle: undefined }),
	}
}
export type ShownChapter = ReturnType<typeof useShownChapter>
