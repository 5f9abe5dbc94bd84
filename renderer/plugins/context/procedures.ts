/*
 * Maps the names that plugins call to requests from the page to the main process. Many reads hand
 * over `invoke` itself, while writes to the storyboard go through `thenRefresh`, so that the page
 * reads it again afterwards. `openProcedures` is one object for all plugins, whereas
 * `trustedProcedures` is built for each plugin, so that file access, `exec` and the like carry its
 * id. Small wrappers reshape the arguments where a plugin's call differs from the procedure's
 * input.
 */
import { newUuid } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { onPush } from '../../core/pageBridge'
import { readAfterEdits } from '../../storyboard/readAfterEdits'
import { parseScript, setShots, thenRefresh } from './storyboardWrites'

/**
 * The first argument of a procedure, taken from the client so that the wrappers follow its types.
 * `never[]` in the constraint admits an `invoke` with any parameters, because parameter types are
 * compared in the opposite direction.
 */
type Input<Procedure extends { invoke(...input: never[]): unknown }> = Parameters<Procedure['invoke']>[0]
/**
 * `type` is left out because the functions that take this set it themselves.
 */
type Generation = Omit<Input<typeof ipcClient.jobs.enqueue>, 'type'>

async function enqueue(job: Input<typeof ipcClient.jobs.enqueue>): Promise<string> {
	// The new id is only a default: `job` is spread after it, so a `jobId` from the caller wins.
	// The id that is returned comes from the answer.
	const { jobId } = await ipcClient.jobs.enqueue.invoke({ jobId: newUuid(), ...job })
	return jobId
}

const { ai, assets, canvas, gen, jobs, merge, plugins, project, providers, publish } = ipcClient
const { scripts, skills, storage, styles, video } = ipcClient

/** Procedures of the main process under the names that plugins call them by. */
export const openProcedures = {
	skills: { list: skills.list.invoke },
	styles: { list: styles.list.invoke },
	video: {
		probe: merge.available.invoke,
		merge: merge.gridMerge.invoke,
		available: video.available.invoke,
		apply: video.run.invoke,
		analyze: video.analyze.invoke,
		save: video.save.invoke,
	},
	gen: {
		ngridImage: gen.ngridImage.invoke,
		style: gen.style.invoke,
		threed: { available: gen.threed.available.invoke, run: gen.threed.run.invoke },
		lipsync: { available: gen.lipsync.available.invoke, run: gen.lipsync.run.invoke },
	},
	generation: {
		generateImage: ai.generateImage.invoke,
		generateText: ai.generateText.invoke,
		generateGraph: ai.generateGraph.invoke,
		// `type` comes after the spread, so a `type` in the plugin's request cannot change the
		// kind of job.
		generateVideo: (request: Generation) => enqueue({ ...request, type: 'video_gen' }),
		generateAudio: (request: Generation) => enqueue({ ...request, type: 'audio_gen' }),
		// Flattens the call into one job: `{ type: 'x', input: { a: 1 }, nodeId: 'n' }` is sent as
		// `{ a: 1, type: 'x', nodeId: 'n' }`, plus a job id.
		enqueueJob: ({ type, input, nodeId }: { type: string; input: Generation; nodeId?: string }) =>
			enqueue({ ...input, type, nodeId }),
		getJob: jobs.get.invoke,
	},
	project: {
		shots: {
			// Passes a function and not a promise, so that `readAfterEdits` determines when the
			// request goes out. A list read before the user's last edit would bring back the old
			// text when the plugin writes it again.
			get: (where: Input<typeof project.getShots>) => readAfterEdits(() => project.getShots.invoke(where)),
			set: setShots,
		},
		assets: {
			get: project.getAssets.invoke,
			set: thenRefresh(project.setAsset),
			setMany: thenRefresh(project.setAssets),
			remove: thenRefresh(project.removeAsset),
		},
		metadata: {
			getCharacterColors: project.getCharacterColors.invoke,
			setCharacterColor: thenRefresh(project.setCharacterColor),
			getParserSchema: project.getParserSchema.invoke,
			setParserSchema: thenRefresh(project.setParserSchema),
			getScenePromptTags: project.getScenePromptTags.invoke,
			setScenePromptTags: thenRefresh(project.setScenePromptTags),
			getSceneFieldRoutes: project.getSceneFieldRoutes.invoke,
			setSceneFieldRoutes: thenRefresh(project.setSceneFieldRoutes),
			saveScriptDoc: thenRefresh(project.saveScriptDoc),
		},
		ai: { resegmentSceneShots: project.resegmentSceneShots.invoke },
	},
	scripts: {
		// Plugins send an object, but the procedure takes the bare id.
		get: ({ id }: { id: string }) => scripts.get.invoke(id),
		latestForProject: scripts.latestForProject.invoke,
		listForProject: scripts.listForProject.invoke,
		parse: parseScript,
	},
	storyboard: {
		getFrames: project.getStoryboardFrames.invoke,
		setFrame: thenRefresh(project.setStoryboardFrame),
		setFrames: thenRefresh(project.setStoryboardFrames),
		getVariants: project.getStoryboardVariants.invoke,
		addVariants: thenRefresh(project.addStoryboardVariants),
		removeVariant: thenRefresh(project.removeStoryboardVariant),
		reorderSlots: thenRefresh(project.reorderStoryboardSlots),
		listShotImages: jobs.listShotImages.invoke,
		listShotVideos: jobs.listShotVideos.invoke,
	},
	assets: { uploadFile: assets.upload.invoke, ingestPath: assets.ingestPath.invoke },
	cloudStorage: {
		listConfigs: storage.listConfigs.invoke,
		async upload({ files, configId, prefix = '' }: { files: File[]; configId: string; prefix?: string }) {
			// The main process is sent paths, not contents, so the page bridge first has to find
			// the path of each file. Without a bridge each entry is `undefined`, which leads to
			// the error below.
			const found = await Promise.all(files.map((file) => globalThis.pageBridge?.fileUtils.getPathForFile(file)))
			// Files without a path are left out: of three files with one unresolved, two are
			// uploaded. It is an error only if no path remains, which includes an empty `files`.
			const paths = found.filter((path): path is string => Boolean(path))
			if (paths.length === 0) {
				throw new Error(
					'cloudStorage.upload: cannot resolve an absolute file path (the files must suit fileUtils.getPathForFile)',
				)
			}
			return await storage.upload.invoke({ configId, prefix, paths })
		},
		subscribeTransfers: storage.transfers.subscribe,
		signGet: storage.signGet.invoke,
	},
}

interface ActiveProject {
	id: string
	name: string
	canvasId: string
}

/**
 * Puts the project together from the canvas manifest, which names the active project by id and
 * keeps its name in the list of projects.
 */
async function getActiveProject(): Promise<ActiveProject> {
	const { projects, activeProjectId, activeCanvasId } = await canvas.manifest.get.invoke()
	const name = projects.find(({ id }) => id === activeProjectId)?.name
	// `||` instead of `??` lets the id replace an empty name too, not just the name of a project
	// that is not in the list.
	return { id: activeProjectId, name: name || activeProjectId, canvasId: activeCanvasId }
}

/** What only trusted plugins are given. */
export const trustedProcedures = (pluginId: string) => ({
	provider: {
		list: providers.list.invoke,
		listModels: providers.listModels.invoke,
		findByType: providers.findByType.invoke,
		ensureConfigured: providers.ensureConfigured.invoke,
		// Takes nothing from the caller and sends the id that the context was built for.
		register: () => plugins.registerProvider.invoke(pluginId),
	},
	system: {
		fs: {
			// The id comes from the enclosing function, so plugins pass only the path, and the
			// request names the plugin it is made for.
			read: (path: string) => plugins.fsRead.invoke({ pluginId, path }),
			write: (path: string, data: string) => plugins.fsWrite.invoke({ pluginId, path, data }),
			list: (dir: string) => plugins.fsList.invoke({ pluginId, dir }),
		},
		// Whatever follows the module path is gathered into one array: `exec('m', 1, 2)` sends
		// `args: [1, 2]`.
		exec: (nodeModulePath: string, ...args: unknown[]) => plugins.exec.invoke({ pluginId, nodeModulePath, args }),
		async openExternal(url: string): Promise<void> {
			// The answer is not returned, so the plugin learns only that the call has finished or
			// failed.
			await plugins.openExternal.invoke({ pluginId, url })
		},
		getInfo: plugins.getInfo.invoke,
	},
	workspace: {
		getActiveProject,
		async listProjects() {
			const { projects } = await canvas.manifest.get.invoke()
			return projects.map(({ id, name }) => ({ id, name }))
		},
		/** `project:change` is the only event. */
		on(event: string, listener: (project: ActiveProject) => void): () => void {
			// For other names the caller still gets a function, so it can unsubscribe without
			// checking the result.
			if (event !== 'project:change') return () => {}
			// The push is only a signal, and the project is read anew each time. If that read
			// fails, the listener is not called for this change. The empty handler covers the
			// failed read, not an error that the listener itself throws.
			return onPush('canvas:activeChanged', () => void getActiveProject().then(listener, () => {}))
		},
	},
	publish: {
		adapters: publish.adapters.invoke,
		listAccounts: publish.accounts.list.invoke,
		addAccount: publish.accounts.add.invoke,
		updateAccount: publish.accounts.update.invoke,
		// This wrapper and those below turn plain arguments into the single object that the
		// procedure takes.
		removeAccount: (id: string) => publish.accounts.remove.invoke({ id }),
		listTags: publish.tags.list.invoke,
		setTagColor: (name: string, color: string) => publish.tags.set.invoke({ name, color }),
		setTagDescription: (name: string, description: string) => publish.tags.setDescription.invoke({ name, description }),
		clearTagColor: (name: string) => publish.tags.clear.invoke({ name }),
		openLogin: publish.login.open.invoke,
		checkLogin: (accountId: string) => publish.login.check.invoke({ accountId }),
		run: publish.run.invoke,
		subscribe: publish.events.subscribe,
	},
})
