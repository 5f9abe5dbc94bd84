/*
 * Sums up all projects for an agent, with counts for each canvas and the title and scene count of
 * each script. The manifest leads to the rest: its canvases name the board files, which are read
 * in parallel, and its project ids then lead to the scripts. Without a manifest the call fails,
 * while a missing board only makes its own canvas count as empty.
 */
import type { Board } from '#shared'
import { getCanvasManifest } from '../../../canvas/projects'
import { readBoardFile } from '../../../canvas/store'
import { findScripts } from '../../../scripts/store'
import { latestAppliedPlan } from '../../plans/canvasPlans'
import { defineTool, fail, succeed } from '../agentTool'

export const readProject = defineTool({
	name: 'read_project',
	description:
		'The whole project at a glance: every canvas with its counts of nodes and edges, how many nodes there are of each type, its layers, and which canvas is active; and every script with its project, its title and number of scenes. Start here, then use read_canvas and read_node.',
	input: {},
	async run(_input, { sessionId }) {
		const manifest = await getCanvasManifest().catch(() => undefined)
		if (!manifest) return fail('no project manifest')
		const { activeProjectId, activeCanvasId, projects } = manifest
		const canvases = await Promise.all(
			projects.flatMap((project) =>
				project.canvases.map(async ({ id, name }) => ({
					projectId: project.id,
					projectName: project.name,
					id,
					name,
					active: id === activeCanvasId,
					...summaryOf(await readBoardFile(id)),
				})),
			),
		)
		const scripts = (await Promise.all(projects.map(({ id }) => scriptsOf(id)))).flat()
		const lastAppliedPlan = latestAppliedPlan(sessionId)
		return succeed({ activeProjectId, activeCanvasId, canvases, scripts, ...(lastAppliedPlan && { lastAppliedPlan }) })
	},
})

async function scriptsOf(projectId: string) {
	// The second handler covers the opening of the store only: a project whose store can't be
	// opened counts as having no scripts, but an error thrown by `list` still fails the whole
	// call.
	const scripts = await findScripts(projectId).then(
		(store) => store.list(),
		() => [],
	)
	return scripts.map(({ id, result, updatedAt }) => ({
		projectId,
		id,
		title: result?.title || id,
		sceneCount: result?.scenes?.length ?? 0,
		updatedAt,
	}))
}

function summaryOf(board: Board | null) {
	const { nodes = [], edges = [], layers = [] } = board ?? {}
	const typeCensus: Record<string, number> = {}
	// Counts nodes by type: two nodes of type a and one of type b give { a: 2, b: 1 }.
	for (const { type } of nodes) typeCensus[type] = (typeCensus[type] ?? 0) + 1
	return { nodeCount: nodes.length, edgeCount: edges.length, layerNames: layers.map(({ name }) => name), typeCensus }
}
