/*
 * Pairs the main process's procedures with the names under which React Query keeps their answers.
 * Reads become query entries, and writes become mutation entries that pass their input straight
 * on. Reads of data that the user edits on the page go through `readAfterEdits`, which holds them
 * back while an edit is unanswered and repeats them if one was sent meanwhile. Script records are
 * also turned into views with a status and a title before they are stored.
 */
import { DEFAULT_PROJECT_ID, type ScriptRecord } from '#shared'
import { queryEntry } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { readAfterEdits } from './readAfterEdits'

interface InProject {
	projectId: string
}
/**
 * The part of an IPC procedure that the helpers below need. `Input` and `Answer` are inferred from
 * it, so the entries take their types from `ipcClient`.
 */
interface Procedure<Input, Answer> {
	invoke(input: Input): Promise<Answer>
}

/**
 * Takes `invoke` out of the procedure and calls it on its own, so it must work without `this`.
 * Nothing here counts the call as an edit. `readAfterEdits` waits just for calls that are made
 * through `sendEdit`.
 */
function mutationEntry<Input, Answer>(name: string, { invoke }: Procedure<Input, Answer>) {
	return {
		// The name alone, without any input, so calls for different projects share this key.
		queryKey: () => [name],
		// `extras` are spread last, so callbacks such as `onSuccess` are added, and a `mutationFn`
		// among them would replace the one here. `More` keeps their exact type.
		mutationOptions: <More extends object>(extras?: More) => ({
			mutationFn: (input: Input) => invoke(input),
			...extras,
		}),
	}
}

/**
 * For settings that are read by project alone. The read is sent at once, without waiting for open
 * edits, so data that is changed through `sendEdit` needs an entry with `readAfterEdits` instead.
 * The name becomes part of the key, as in `project.getParserSchema`, and has to match the
 * procedure that is passed.
 */
const projectPart = <Answer>(name: string, { invoke }: Procedure<InProject, Answer>) =>
	queryEntry(`project.${name}`, ({ projectId }: InProject) => invoke({ projectId }))

/**
 * A script record as the page uses it. Both added fields are derived from `result` on each read
 * and are not stored.
 */
export interface ScriptView extends ScriptRecord {
	/**
	 * `ready` as soon as the result has at least one scene. A result with an empty list of scenes
	 * still counts as `parsing`.
	 */
	status: 'ready' | 'parsing'
	title: string | null
}

/**
 * `null` stays `null`, which lets callers tell a missing script from one without scenes. If there
 * is no result, the length is `undefined`, and `undefined > 0` is false, so the status is
 * `parsing`. The derived fields come after the spread and so win over fields of the same name in
 * the record.
 */
const toScriptView = (record: ScriptRecord | null): ScriptView | null =>
	record && {
		...record,
		status: record.result?.scenes?.length > 0 ? 'ready' : 'parsing',
		title: record.result?.title ?? null,
	}

/**
 * Looked up once, when the module is loaded. `mutationEntry` and `projectPart` also take `invoke`
 * at that time, so replacing it on a procedure later has no effect on their entries, whereas the
 * arrow functions below look it up at each call.
 */
const { scripts, project, jobs } = ipcClient

/** The main process's procedures for the storyboard, with the query keys under which the page keeps answers. */
export const queryCatalog = {
	script: {
		get: queryEntry('script.get', async (id: string) => toScriptView(await scripts.get.invoke(id))),
		// Waits until all edits are stored, as `getShots` does. Otherwise the page could show a new draft with the shots of
		// the former one, and the user would type into the wrong scenes.
		latestForProject: queryEntry('script.latestForProject', async ({ projectId }: InProject) =>
			toScriptView(await readAfterEdits(() => scripts.latestForProject.invoke({ projectId }))),
		),
		listForProject: queryEntry('script.listForProject', async ({ projectId }: InProject) =>
			(await scripts.listForProject.invoke({ projectId })).map((record) => toScriptView(record)!),
		),
	},
	project: {
		get: queryEntry('project.get', ({ id }: { id: string }) => project.get.invoke({ id })),
		saveScriptDoc: mutationEntry('project.saveScriptDoc', project.saveScriptDoc),
		getCharacterColors: projectPart('getCharacterColors', project.getCharacterColors),
		setCharacterColor: mutationEntry('project.setCharacterColor', project.setCharacterColor),
		getParserSchema: projectPart('getParserSchema', project.getParserSchema),
		setParserSchema: mutationEntry('project.setParserSchema', project.setParserSchema),
		getScenePromptTags: projectPart('getScenePromptTags', project.getScenePromptTags),
		setScenePromptTags: mutationEntry('project.setScenePromptTags', project.setScenePromptTags),
		getSceneFieldRoutes: projectPart('getSceneFieldRoutes', project.getSceneFieldRoutes),
		setSceneFieldRoutes: mutationEntry('project.setSceneFieldRoutes', project.setSceneFieldRoutes),
		getRatio: queryEntry('project.getRatio', ({ projectId }: InProject) =>
			readAfterEdits(() => project.getRatio.invoke({ projectId })),
		),
		getShots: queryEntry('project.getShots', ({ projectId }: InProject) =>
			readAfterEdits(() => project.getShots.invoke({ projectId })),
		),
		getShotNumbers: queryEntry('project.getShotNumbers', ({ projectId }: InProject) =>
			readAfterEdits(() => project.getShotNumbers.invoke({ projectId })),
		),
		setShots: mutationEntry('project.setShots', project.setShots),
		getStoryboardFrames: queryEntry('project.getStoryboardFrames', ({ projectId }: InProject) =>
			readAfterEdits(() => project.getStoryboardFrames.invoke({ projectId })),
		),
		setStoryboardFrame: mutationEntry('project.setStoryboardFrame', project.setStoryboardFrame),
		setStoryboardFrames: mutationEntry('project.setStoryboardFrames', project.setStoryboardFrames),
		getStoryboardVariants: queryEntry('project.getStoryboardVariants', ({ projectId }: InProject) =>
			readAfterEdits(() => project.getStoryboardVariants.invoke({ projectId })),
		),
		getStoryboardBriefs: queryEntry('project.getStoryboardBriefs', ({ projectId }: InProject) =>
			readAfterEdits(() => project.getStoryboardBriefs.invoke({ projectId })),
		),
		addStoryboardVariants: mutationEntry('project.addStoryboardVariants', project.addStoryboardVariants),
		removeStoryboardVariant: mutationEntry('project.removeStoryboardVariant', project.removeStoryboardVariant),
		reorderStoryboardSlots: mutationEntry('project.reorderStoryboardSlots', project.reorderStoryboardSlots),
		getAssets: queryEntry('project.getAssets', ({ projectId }: InProject) =>
			readAfterEdits(() => project.getAssets.invoke({ projectId })),
		),
		setAsset: mutationEntry('project.setAsset', project.setAsset),
		setAssets: mutationEntry('project.setAssets', project.setAssets),
		removeAsset: mutationEntry('project.removeAsset', project.removeAsset),
		resegmentSceneShots: mutationEntry('project.resegmentSceneShots', project.resegmentSceneShots),
	},
	projectAsset: {
		list: queryEntry('projectAsset.list', async ({ projectId }: InProject) =>
			Object.values(await project.getAssets.invoke({ projectId })),
		),
		get: queryEntry(
			'projectAsset.get',
			async ({ projectId = DEFAULT_PROJECT_ID, id }: Partial<InProject> & { id: string }) =>
				(await project.getAssets.invoke({ projectId }))[id] ?? null,
		),
	},
	job: {
		listShotVideos: queryEntry('job.listShotVideos', ({ projectId }: InProject) =>
			jobs.listShotVideos.invoke({ projectId }),
		),
		listShotImages: queryEntry('job.listShotImages', ({ projectId }: InProject) =>
			jobs.listShotImages.invoke({ projectId }),
		),
		listPlacedPictures: queryEntry('job.listPlacedPictures', ({ projectId }: InProject) =>
			jobs.listPlacedPictures.invoke({ projectId }),
		),
		listShotFilms: queryEntry('job.listShotFilms', ({ projectId }: InProject) =>
			jobs.listShotFilms.invoke({ projectId }),
		),
	},
}
