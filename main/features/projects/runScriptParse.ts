import { type ScriptRecord, sceneShots } from '#shared'
import { extractDocumentText } from '../documents/extractDocumentText'
import { jobStore } from '../jobs/jobStore'
import { runSyncJob } from '../jobs/syncJob'
import { chooseTextModel } from '../providers/textModel'
import { type Draft, toDraft } from '../scripts/draft'
import { type ReadScene, readScenes, type UnreadScene } from '../scripts/readScenes'
import type { ScriptParseRequest } from '../scripts/requests'
import { newScriptId } from '../scripts/store'
import { joinedShots } from './joinedShots'
import { canUndoDraft, keepDraft } from './keepDraft'
import { editsOf } from './openScript'
import { type DraftOptions, planDraft } from './planDraft'
import { findStoryboard, type Storyboard } from './store'

/** Reads a screenplay into the project, as a job. Until the model is done, the last script stays as it was. */
export async function runScriptParse({ jobId: askedId, ...asked }: ScriptParseRequest) {
	// Found only once, so the script goes into this project even if the user opens another one meanwhile.
	const storyboard = await findStoryboard(asked.projectId)
	const request = { ...asked, projectId: storyboard.projectId }
	const { nodeId, update, append = update && ('others' as const) } = request
	const options = { append, readAll: update !== 'changes', anew: !update }
	let script: ScriptRecord | undefined
	const { jobId } = await runSyncJob('script_parse', request, { jobId: askedId, nodeId }, async (report, signal) => {
		const draft = toDraft((await extractDocumentText(request, { signal })).text)
		const textModel = await chooseTextModel(request)
		const unread = await findUnread(storyboard, draft, options)
		const known = update ? await readBefore(storyboard, unread, textModel.model) : []
		const tell = (progress: number, scenes: ReadScene[]) =>
			report({ progress, modelId: textModel.model, result: { title: 'Screenplay', scenes: [...known, ...scenes] } })
		await tell(0, [])
		const isKnown = ({ text }: UnreadScene) => known.some((scene) => scene.text === text)
		const read = await readScenes(
			unread.filter((scene) => !isKnown(scene)),
			{ ...textModel, signal, onProgress: tell },
		)
		signal.throwIfAborted()
		const all = [...known, ...read]
		script = await keepDraft(storyboard, { ...options, draft, read: all, newId: newScriptId() })
		// The returned scenes are stored in the job's record. Updates may be frequent and small, so their records hold only
		// the scenes that were read, not the whole script.
		return update ? all : script.result.scenes
	})
	return { jobId, scriptId: script!.id, canUndo: canUndoDraft(storyboard) }
}

/** The scenes that a model has to read. Changed ones come with their shots, some of which may still fit. */
async function findUnread(storyboard: Storyboard, draft: Draft, options: DraftOptions): Promise<UnreadScene[]> {
	const project = await storyboard.read()
	const { scenes } = planDraft(draft, await storyboard.scripts.list(), options)
	return scenes
		.filter(({ mustBeRead }) => mustBeRead)
		.map(({ before, ...scene }) => {
			if (!before || before.isSame) return scene
			const edited = before.scriptId ? editsOf(project, before.scriptId).shots : {}
			const joined = joinedShots(before, project).map(({ shown }) => shown)
			return { ...scene, shots: [...sceneShots(before.scene, edited), ...joined] }
		})
}

const LAST_RUNS = 10

/**
 * What the same model has already read of these scenes, in the last runs that weren't completed. Runs before the newest
 * draft don't count.
 */
async function readBefore(
	{ projectId, scripts }: Storyboard,
	unread: UnreadScene[],
	model: string | undefined,
): Promise<ReadScene[]> {
	const [newest] = await scripts.list()
	const filter = { type: 'script_parse', timeFrom: newest?.updatedAt, limit: LAST_RUNS } as const
	// A run that ended with a kill of the app may still be `active` in its record.
	const runs = await Promise.all((['failed', 'active'] as const).map((status) => jobStore.list({ ...filter, status })))
	const found = new Map<string, ReadScene>()
	for (const { modelId, input, result } of runs.flatMap(({ rows }) => rows)) {
		// Runs for other projects don't count, because shot numbers in their answers mean other shots.
		const isMeant = modelId === model && (input.projectId ?? projectId) === projectId
		const scenes = isMeant ? (result?.scenes as ReadScene[] | undefined) : undefined
		for (const scene of scenes ?? []) found.set(scene.text, scene)
	}
	return unread.flatMap(({ text }) => found.get(text) ?? [])
}
