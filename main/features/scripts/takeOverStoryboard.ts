import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { CanvasNode, ScriptRecord, StoryboardProject } from '#shared'
import { readJsonFile, writeJsonFile } from '../../core/jsonFile'
import {
	scriptsFileOf,
	singleScriptsFile,
	singleStoryboardFile,
	storyboardFileOf,
	storyboardsDir,
} from '../../core/paths'
import { renameWhenFree } from '../../core/renameWhenFree'
import { getCanvasManifest } from '../canvas/projects'
import { loadBoardFile } from '../canvas/store'

let taking: Promise<void> | undefined

/**
 * Earlier releases had one storyboard for all projects. Each project that shows it gets a copy, once. Wait for this
 * before reading or writing any storyboard. If it fails, the next call tries again.
 */
export function takeOverStoryboard(): Promise<void> {
	taking ??= takeOver().catch((error) => {
		taking = undefined
		throw error
	})
	return taking
}

async function takeOver(): Promise<void> {
	if (existsSync(storyboardsDir)) return
	const project = await readEarlier(singleStoryboardFile)
	const stored = await readEarlier(singleScriptsFile)
	if (!project && !stored) return
	const scripts: ScriptRecord[] = Array.isArray(stored) ? stored : []
	const copy = copyOf(Object(project), scripts)
	// The folder gets its name last. If the app ends before that, the next start begins anew.
	const unfinished = `${storyboardsDir}.unfinished`
	await rm(unfinished, { recursive: true, force: true })
	const write = (path: string, value: unknown) => writeJsonFile(join(unfinished, basename(path)), value)
	for (const { id, scriptIds } of await findOwners()) {
		const shown = scripts.find((script) => scriptIds.has(script.id))
		await write(storyboardFileOf(id), copy)
		await write(scriptsFileOf(id), shown ? [shown, ...scripts.filter((script) => script !== shown)] : scripts)
	}
	await renameWhenFree(unfinished, storyboardsDir)
}

async function readEarlier(path: string): Promise<unknown> {
	const result = await readJsonFile(path)
	// Without a `backup`, reading or copying the file has failed. That may work the next time, so the file doesn't count
	// as missing.
	if (result.kind === 'corrupt' && !result.backup) throw new Error(`${path} cannot be read`)
	return result.kind === 'ok' ? result.value : undefined
}

/**
 * The first releases stored no `scriptId`, because the user's changes to scenes always belonged to the newest script.
 */
const copyOf = (project: Partial<StoryboardProject>, [newest]: ScriptRecord[]): Partial<StoryboardProject> => ({
	...project,
	scriptId: project.scriptId ?? (project.shotNumbers ? undefined : newest?.id),
	hasCommonJobs: true,
})

interface Owner {
	id: string
	/** The ids in the project's script nodes. */
	scriptIds: Set<unknown>
}

/** The projects with a script node, else the open one. */
async function findOwners(): Promise<Owner[]> {
	const { projects, activeProjectId } = await getCanvasManifest()
	const owners: Owner[] = []
	for (const { id, canvases } of projects) {
		const scriptIds: unknown[] = []
		for (const canvas of canvases) scriptIds.push(...(await scriptsOn(canvas.id)))
		if (scriptIds.length > 0) owners.push({ id, scriptIds: new Set(scriptIds) })
	}
	return owners.length > 0 ? owners : [{ id: activeProjectId, scriptIds: new Set() }]
}

async function scriptsOn(canvasId: string): Promise<unknown[]> {
	try {
		const nodes: Partial<CanvasNode>[] = (await loadBoardFile(canvasId))?.nodes ?? []
		return nodes.filter(({ type }) => type === 'script').map(({ data }) => data?.scriptId)
	} catch {
		// A board that can't be read may have a script node, so its project gets a copy too.
		return [undefined]
	}
}
