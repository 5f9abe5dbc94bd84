import { readdir } from 'node:fs/promises'
import type { CanvasNode } from '#shared'
import { readJsonValue } from '../../core/jsonFile'
import { projectIdOfScriptsFile, scriptsFileOf, storyboardsDir } from '../../core/paths'
import { canvasesOnDisk, readBoardFile } from './store'

/**
 * Finds the projects of canvases that show a script, after the list of projects was lost. Such a canvas belongs to the
 * project that has this script. If several projects have it, the one whose list has it nearest to the top is taken.
 */
export async function findLostProjects(): Promise<ReadonlyMap<string, string>> {
	const names = await readdir(storyboardsDir).catch(() => [])
	const places = new Map<unknown, { projectId: string; place: number }>()
	for (const projectId of names.flatMap((name) => projectIdOfScriptsFile(name) ?? [])) {
		const scripts = await readJsonValue(scriptsFileOf(projectId))
		for (const [place, script] of (Array.isArray(scripts) ? scripts : []).entries()) {
			const { id } = Object(script)
			if (place < (places.get(id)?.place ?? Number.POSITIVE_INFINITY)) places.set(id, { projectId, place })
		}
	}
	const found = new Map<string, string>()
	if (places.size === 0) return found
	for (const { id: canvasId } of await canvasesOnDisk()) {
		const nodes: Partial<CanvasNode>[] = (await readBoardFile(canvasId))?.nodes ?? []
		const scriptIds = nodes.map(({ data }) => data?.scriptId)
		const shown = scriptIds.flatMap((id) => places.get(id) ?? [])[0]
		if (shown) found.set(canvasId, shown.projectId)
	}
	return found
}
