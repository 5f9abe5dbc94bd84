import * as z from 'zod'
import { validatedProcedure } from '../../ipc/procedures'
import { generateNGridImage, generateStyleImage } from './generateNGridImage'

const text = z.string()
const ComposedImage = z.object({
	jobId: z.uuid().optional(),
	nodeId: text.optional(),
	prompt: text.default(''),
	ratio: text.default('1:1'),
	resolution: text.default('2K'),
	providerId: text.optional(),
	model: text.optional(),
	refAssetUrls: z.array(text).default([]),
})
const StyleImage = ComposedImage.extend({ upstreamAssetUrl: text.nullable().default(null) })

export const genRouter = {
	ngridImage: validatedProcedure(ComposedImage, (request) => generateNGridImage(request)),
	style: validatedProcedure(StyleImage, (request) => generateStyleImage(request)),
}
