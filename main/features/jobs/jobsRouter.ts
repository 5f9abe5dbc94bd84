import * as z from 'zod'
import type { JobInputField } from '#ai'
import { definedOnly, Failure, JOB_STATUSES, JOB_TYPES, reason } from '#shared'
import { SKILL_REQUEST_FIELDS } from '#skills'
import { wrapped } from '../../core/errors'
import { invokeProcedure, subscriptionProcedure, validatedProcedure } from '../../ipc/procedures'
import { findProjectId } from '../canvas/projects'
import { orderJob, orderJobs } from './chains/orderJob'
import { pendingChains } from './chains/pendingChains'
import { jobEngine } from './jobEngine'
import { jobEvents } from './jobEvents'
import { jobStore } from './jobStore'
import { isPluginJobType } from './processors/jobProcessors'
import { quoteRetry, quoteRoutedCost } from './quoteRoutedCost'
import { searchJobs } from './searchJobs'

const text = z.string()
const texts = z.array(text)
const nonEmpty = text.min(1)
const milliseconds = z.int().min(0)

/** The app's own job types that this router can order. Plugins may add others. */
const GenJobType = z.enum(['image_gen', 'video_gen', 'audio_gen', 'music_gen'])

/** The fields that decide the price of a generation, besides its prompt. */
const pricedFields = {
	type: GenJobType,
	providerId: text.optional(),
	model: text.optional(),
	mode: z.enum(['t2v', 'i2v', 'flf', 'mref']).optional(),
	count: z.number().min(1).max(50).optional(),
	durationSec: z.number().optional(),
	size: text.optional(),
	resolution: text.optional(),
	refAssetUrls: texts.optional(),
	imageAssetUrl: text.optional(),
	lastImageAssetUrl: text.optional(),
}

const CostRequest = z.object({ ...pricedFields, prompt: text.optional() })

const Generation = z.object({
	...pricedFields,
	/** A `GenJobType`, or a job type that a plugin has added. */
	type: nonEmpty,
	prompt: nonEmpty,
	styleLine: text.optional(),
	/** The id that the job gets, if the caller has to know it beforehand. */
	jobId: z.uuid().optional(),
	nodeId: text.optional(),
	ratio: text.optional(),
	/** The aspect ratio if it was chosen. `undefined` if `ratio` is only a default. */
	chosenRatio: text.optional(),
	voice: text.optional(),
	/** How fast the voice speaks; 1 is its usual speed. */
	speed: z.number().min(0.5).max(2).optional(),
	/** Base64 */
	firstFrameImage: text.optional(),
	refVideoAssetUrls: texts.optional(),
	refAudioAssetUrls: texts.optional(),
	audio: z.boolean().optional(),
	/** For a storyboard, `projectId` to `slot` name the place of the result, which belongs to a shot or to an entity. */
	projectId: text.optional(),
	shotId: text.optional(),
	imgIdx: z.int().optional(),
	entityId: text.optional(),
	/** The entity's slot. `undefined` for the entity's cover. */
	slot: text.optional(),
	/*
	 * The next six fields come with what a storyboard orders. An order may wait for hours, and the user may change the
	 * shot meanwhile, so `lastLook.ts` checks the storyboard again right before the order is sent. `frameByNow`
	 * (`briefs.ts`) decides there which first frame counts.
	 *
	 * Example: the user has all shots filmed with one press. Shot 3 has neither a first frame nor a film, so a picture is
	 * ordered, and a film that begins with this picture. Both orders have the same `batch`. Before they are sent, the
	 * user
	 * - uploads a first frame for shot 3: the picture isn't ordered, and the film begins with the upload;
	 * - uploads a film for shot 3: `isFirstFilm` is set and there is a film now, so nothing is ordered;
	 * - rewrites shot 3: its `shotMark` is another one, so nothing is ordered;
	 * - chooses another cover for a character in shot 3: `lenders` names that character, so the order of the picture gets
	 *   the new cover as its reference picture.
	 */
	/**
	 * What the shot's pictures have to show, as `briefOf` describes it. If the user orders a picture while the shot's
	 * description has unsaved changes, a second text describes the saved shot. `frameByNow` uses only the first text to
	 * decide whether a picture fits as the shot's first frame.
	 */
	briefs: texts.optional(),
	/** The id that all orders of one press share. An order without it ignores the shot's present first frame. */
	batch: text.optional(),
	/** A hash of the shot's description at the time of the order, which tells later whether the shot was rewritten. */
	shotMark: text.optional(),
	/** The shot had no film when the order was made. */
	isFirstFilm: z.boolean().optional(),
	/** The URL of the first frame that the ordered picture replaces. This frame is no reason to drop the order. */
	redrawn: text.optional(),
	/** The ids of the characters, places and things whose pictures are references, by the URLs of these pictures. */
	lenders: z.record(text, text).optional(),
	/** The system prompt for a text model that turns `prompt` into the final prompt. Only storyboards send it. */
	system: text.optional(),
	/**
	 * The prompt for a film without a first frame, in case the vendor refuses to draw the frame because of its content.
	 */
	wordsAlone: text.optional(),
	...SKILL_REQUEST_FIELDS,
	// `satisfies` checks that every field which nodes send is listed here, because zod silently drops the others.
} satisfies Record<JobInputField, z.ZodType> & Record<string, z.ZodType>)

const JobFilter = z.object({
	status: z.enum(['all', ...JOB_STATUSES]).optional(),
	type: z.enum(JOB_TYPES).optional(),
	providerId: nonEmpty.optional(),
	modelId: nonEmpty.optional(),
	nodeId: nonEmpty.optional(),
	shotId: nonEmpty.optional(),
	assetUrl: nonEmpty.optional(),
	search: nonEmpty.optional(),
	timeFrom: milliseconds.optional(),
	timeTo: milliseconds.optional(),
	limit: z.int().min(1).max(500).optional(),
	offset: z.int().min(0).optional(),
})

const succeeded = { success: true }

/** Turns a page's request into an order. Throws if the job type is unknown, as after its plugin was removed. */
async function toOrder({ type, jobId, nodeId, shotId, entityId, projectId, ...input }: z.output<typeof Generation>) {
	if (!GenJobType.safeParse(type).success && !isPluginJobType(type)) throw new Failure(reason('noProcessor', { type }))
	if (!shotId && !entityId) return { type, jobId, nodeId, input: { ...input, ...(projectId && { projectId }) } }
	const place = { shotId, entityId, projectId: await findProjectId(projectId) }
	return { type, jobId, nodeId, origin: 'storyboard', input: { ...input, ...definedOnly(place) } }
}

export const jobsRouter = {
	enqueue: validatedProcedure(Generation, (wish) => wrapped(async () => await orderJob(await toOrder(wish)))),
	/** Orders several jobs. Some of them may wait for files that others of them make. */
	enqueueAll: validatedProcedure(z.array(Generation), (wishes) =>
		wrapped(async () => await orderJobs(await Promise.all(wishes.map(toOrder)))),
	),
	get: validatedProcedure(text, async (id) => (await jobStore.get(id)) ?? pendingChains.laterJob(id) ?? null),
	list: validatedProcedure(JobFilter, (filter) => searchJobs('list', filter)),
	summarize: validatedProcedure(JobFilter, (filter) => searchJobs('summarize', filter)),
	estimateCost: validatedProcedure(CostRequest, ({ type, ...input }) => quoteRoutedCost(type, input)),
	estimateRetry: validatedProcedure(text, async (id) => {
		const job = await jobStore.get(id)
		return job && (await quoteRetry(job))
	}),
	stats: invokeProcedure(() => searchJobs('stats')),
	retry: validatedProcedure(text, (id) =>
		wrapped(async () => {
			await jobEngine.retry(id)
			return succeeded
		}),
	),
	retryWithInput: validatedProcedure(z.object({ id: nonEmpty, input: z.record(text, z.unknown()) }), ({ id, input }) =>
		wrapped(async () => {
			await jobEngine.retryWithInput(id, input)
			return succeeded
		}),
	),
	events: subscriptionProcedure(() => jobEvents),
	cancel: validatedProcedure(text, async (id) => {
		await Promise.all([jobEngine.cancel(id), pendingChains.cancel((chain) => chain.jobId === id)])
		return succeeded
	}),
}
