import type { OutlineTreeItem } from '#shared'
import type { SceneRecord } from './sceneRecords'

export type OutlineRow =
	| { key: string; record: SceneRecord; title?: undefined }
	| { key: string; record?: undefined; title: string; depth: number }

/**
 * The rows of the shown chapter: its scenes and the headings between them. All scenes if there are no chapters
 * (`flat`).
 */
export function flattenOutlineRows(
	roots: readonly OutlineTreeItem[],
	shown: number,
	flat: boolean,
	records: ReadonlyMap<string, SceneRecord>,
): OutlineRow[] {
	const toRows = ({ key, depth, title, scene, children }: OutlineTreeItem): OutlineRow[] => {
		const record = scene ? records.get(scene.sceneId) : undefined
		const own: OutlineRow[] = record ? [{ key, record }] : !scene && title ? [{ key, depth, title }] : []
		return [...own, ...children.flatMap(toRows)]
	}
	return (flat ? roots : roots.slice(shown, shown + 1)).flatMap(toRows)
}
