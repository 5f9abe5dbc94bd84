import * as z from 'zod'
import { type AiTask, reasonText } from '#shared'
import { SKILL_REQUEST_FIELDS } from '#skills'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { isTaskServed, pluginVendorFor } from '../providers/store'
import { orderJob } from './chains/orderJob'
import { generateNGridImage, generateStyleImage } from './generateNGridImage'
import { jobEngine } from './jobEngine'

const text = z.string()
const nonEmpty = text.min(1)
/** An empty text becomes `undefined`. */
const choice = text.optional().transform((chosen) => chosen || undefined)

/** `jobId` is the id that the job gets, if the caller has to know it beforehand. */
const jobFields = { jobId: z.uuid().optional(), nodeId: text.optional() }

const ComposedImage = z.object({
	...jobFields,
	prompt: text.default(''),
	styleLine: choice,
	ratio: text.default('1:1'),
	/** The aspect ratio if it was chosen. `undefined` if `ratio` is only a default. */
	chosenRatio: text.optional(),
	resolution: text.default('2K'),
	providerId: text.optional(),
	model: text.optional(),
	refAssetUrls: z.array(text).default([]),
})
const StyleImage = ComposedImage.extend({ upstreamAssetUrl: text.nullable().default(null) })

const ThreeDModel = z.object({
	...jobFields,
	prompt: nonEmpty,
	styleLine: choice,
	format: z.enum(['glb', 'obj', 'fbx']).default('glb'),
	refImageUrl: choice,
	providerId: choice,
	model: choice,
	...SKILL_REQUEST_FIELDS,
})
const Lipsync = z.object({ ...jobFields, refMedia: nonEmpty, audio: nonEmpty })

/** Says whether any provider can do the task, and if not, what the user can do about it. */
const availability = (task: AiTask, hint: 'needs3dVendor' | 'needsLipsyncVendor') =>
	invokeProcedure(async (): Promise<{ available: boolean; installHint?: string }> => {
		const available = (await isTaskServed(task)) || (await pluginVendorFor(task)) !== undefined
		return available ? { available } : { available, installHint: reasonText(hint) }
	})

export const genRouter = {
	ngridImage: validatedProcedure(ComposedImage, (request) => generateNGridImage(request)),
	style: validatedProcedure(StyleImage, (request) => generateStyleImage(request)),
	threed: {
		available: availability('text-to-3d', 'needs3dVendor'),
		run: validatedProcedure(ThreeDModel, ({ jobId, nodeId, ...input }) =>
			orderJob({ type: 'threed_gen', jobId, nodeId, input }),
		),
	},
	lipsync: {
		available: availability('lipsync', 'needsLipsyncVendor'),
		run: validatedProcedure(Lipsync, ({ jobId, nodeId, ...input }) =>
			jobEngine.enqueue({ type: 'lipsync_gen', jobId, nodeId, input }),
		),
	},
}
