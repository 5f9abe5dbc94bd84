/*
 * Answers a page's calls to read and change the stored parts of a storyboard project. The
 * procedures are built by small factories: `readPart` reads one part, while `changeProject` and
 * `changePart` hand a pure function to the storyboard's `update`, which passes it the current
 * project. The function returns just the parts that it changes, so the others stay. The answer to
 * a change is the whole project or the new value of one part, depending on the factory. The shot
 * logic itself lives in `changeShots`, which also gets the scripts.
 */
import * as z from 'zod'
import { DEFAULT_PROJECT_ID, type ScriptRecord, type StoryboardProject } from '#shared'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { getCanvasManifest } from '../canvas/projects'
import { ResegmentRequest } from '../scripts/requests'
import { changeShots } from './openScript'
import { findStoryboard } from './store'

const text = z.string()
const texts = z.array(text)
const InProject = z.object({ projectId: text })

type Part = keyof StoryboardProject
/**
 * The fields that a change function may use. `projectId` is missing from this type, but the object
 * has it at runtime, so a rest such as `...scene` in `setShots` carries it along.
 */
type Input<Fields extends z.ZodRawShape> = z.output<z.ZodObject<Fields>>

/**
 * The cast is needed because TypeScript can't work out the output type of a schema with generic
 * `fields`. It holds because both factories put `projectId` after the spread of `fields`, so it
 * has been checked as a string.
 */
const projectIdOf = (input: unknown): string => (input as z.output<typeof InProject>).projectId

const readPart = <Name extends Part>(name: Name) =>
	validatedProcedure(InProject, async ({ projectId }) => (await (await findStoryboard(projectId)).read())[name])

/** Changes parts of the project and returns the whole project. */
const changeProject = <Fields extends z.ZodRawShape>(
	fields: Fields,
	change: (input: Input<Fields>, project: StoryboardProject, scripts: ScriptRecord[]) => Partial<StoryboardProject>,
) =>
	validatedProcedure(z.object({ ...fields, projectId: text }), async (input) => {
		const storyboard = await findStoryboard(projectIdOf(input))
		// The new value must be computed inside `update`, from the project that it passes. With a
		// copy that was read beforehand, two calls at once would each drop the other's change.
		return await storyboard.update((project, scripts) => change(input as Input<Fields>, project, scripts))
	})

/** Changes one part of the project and returns the new value of this part. */
const changePart = <Name extends Part, Fields extends z.ZodRawShape>(
	name: Name,
	fields: Fields,
	change: (part: StoryboardProject[Name], input: Input<Fields>) => StoryboardProject[Name],
) =>
	validatedProcedure(z.object({ ...fields, projectId: text }), async (input) => {
		const storyboard = await findStoryboard(projectIdOf(input))
		// The computed key makes this a change of the named part alone.
		const project = await storyboard.update((project) => ({ [name]: change(project[name], input as Input<Fields>) }))
		// Read from the updated project, so a page gets what `update` returned and not its own
		// input.
		return project[name]
	})

/**
 * Lists of variants are changed in three ways: `addStoryboardVariants` appends, even values that
 * are there already, `removeStoryboardVariant` drops every equal value, and
 * `reorderStoryboardSlots` replaces the whole list. In `setShots`, anything but an array counts as
 * an empty list.
 */
export const projectRouter = {
	getActive: invokeProcedure(async () => await (await findStoryboard()).read()),
	get: validatedProcedure(z.object({ id: text }), async ({ id }) => {
		const { projects } = await getCanvasManifest()
		// The default project counts as known even if the manifest doesn't list it. Other unknown
		// ids must give `null` here, because `findStoryboard` also finds a storyboard for an id
		// that no project has.
		const isKnown = id === DEFAULT_PROJECT_ID || projects.some((project) => project.id === id)
		return isKnown ? await (await findStoryboard(id)).read() : null
	}),

	saveScriptDoc: changeProject({ blocks: z.unknown() }, ({ blocks }) => ({ scriptDoc: blocks })),
	getParserSchema: readPart('parserSchema'),
	setParserSchema: changeProject({ schema: z.unknown() }, ({ schema }) => ({ parserSchema: schema })),

	getRatio: readPart('ratio'),
	setRatio: changePart('ratio', { ratio: text }, (_before, { ratio }) => ratio),

	getCharacterColors: readPart('characterColors'),
	setCharacterColor: changePart('characterColors', { name: text, color: text }, (colors, { name, color }) => ({
		...colors,
		[name]: color,
	})),

	getScenePromptTags: readPart('scenePromptTags'),
	setScenePromptTags: changeProject(
		{ sceneId: text, selection: z.unknown() },
		({ sceneId, selection }, { scenePromptTags }) => ({
			scenePromptTags: { ...scenePromptTags, [sceneId]: selection },
		}),
	),
	getSceneFieldRoutes: readPart('sceneFieldRoutes'),
	setSceneFieldRoutes: changePart(
		'sceneFieldRoutes',
		{ sceneId: text, fieldKey: text, values: z.array(z.unknown()) },
		(routes, { sceneId, fieldKey, values }) => ({
			...routes,
			[sceneId]: { ...routes[sceneId], [fieldKey]: values },
		}),
	),

	getShots: readPart('shots'),
	/** The highest number that a shot has ever had in each scene. New shots get the numbers after it. */
	getShotNumbers: readPart('shotNumbers'),
	setShots: changeProject(
		{ sceneId: text, shots: z.unknown(), scriptId: text.optional(), scriptUpdatedAt: z.number().optional() },
		({ shots, ...scene }, project, scripts) =>
			changeShots(project, scripts, { ...scene, shots: Array.isArray(shots) ? shots : [] }),
	),
	resegmentSceneShots: validatedProcedure(ResegmentRequest, async (request) => {
		// Loaded at the first call, so that the router can start without this module and what it
		// imports.
		const { resegmentScene } = await import('../scripts/resegmentScene')
		return await resegmentScene(request)
	}),

	getStoryboardFrames: readPart('storyboardFrames'),
	setStoryboardFrame: changePart('storyboardFrames', { key: text, value: text }, (frames, { key, value }) => ({
		...frames,
		[key]: value,
	})),
	/** Stores pictures, their candidates (`variants`) and their `briefs` in one step, because they belong together. */
	setStoryboardFrames: validatedProcedure(
		z.object({
			projectId: text,
			entries: z.array(z.object({ key: text, value: text })),
			variants: z.record(text, texts).optional(),
			briefs: z.record(text, texts).optional(),
		}),
		async ({ projectId, entries, variants, briefs }) => {
			// If a key comes twice, the later entry wins: `1.png` and then `2.png` for one key
			// stores `2.png`.
			const frames = Object.fromEntries(entries.map(({ key, value }) => [key, value]))
			const storyboard = await findStoryboard(projectId)
			// The lists in `variants` and `briefs` replace the stored lists of the same keys and
			// aren't appended. If either is left out, spreading `undefined` adds nothing and that
			// part stays as it was.
			const project = await storyboard.update(({ storyboardFrames, storyboardVariants, storyboardBriefs }) => ({
				storyboardFrames: { ...storyboardFrames, ...frames },
				storyboardVariants: { ...storyboardVariants, ...variants },
				storyboardBriefs: { ...storyboardBriefs, ...briefs },
			}))
			return project.storyboardFrames
		},
	),

	getStoryboardBriefs: readPart('storyboardBriefs'),
	getStoryboardVariants: readPart('storyboardVariants'),
	addStoryboardVariants: changePart(
		'storyboardVariants',
		{ key: text, values: texts },
		(variants, { key, values }) => ({
			...variants,
			[key]: [...(variants[key] ?? []), ...values],
		}),
	),
	removeStoryboardVariant: changePart('storyboardVariants', { key: text, value: text }, (variants, { key, value }) => ({
		...variants,
		[key]: (variants[key] ?? []).filter((variant) => variant !== value),
	})),
	reorderStoryboardSlots: changePart(
		'storyboardVariants',
		{ key: text, values: texts },
		(variants, { key, values }) => ({
			...variants,
			[key]: values,
		}),
	),

	getAssets: readPart('projectAssets'),
	setAsset: changePart('projectAssets', { entityId: text, entity: z.unknown() }, (assets, { entityId, entity }) => ({
		...assets,
		[entityId]: entity,
	})),
	setAssets: changePart(
		'projectAssets',
		{ assets: z.record(text, z.unknown()) },
		(_assets, { assets }) => assets as Record<string, unknown>,
	),
	removeAsset: changePart('projectAssets', { entityId: text }, (assets, { entityId }) => {
		// The rest pattern builds a new object, so the stored one isn't mutated. An unknown id
		// simply gives an equal copy.
		const { [entityId]: _removed, ...kept } = assets
		return kept
	}),
}
