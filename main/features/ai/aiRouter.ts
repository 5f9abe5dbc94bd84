/*
 * Offers image, graph and text generation as procedures. Each pairs a request schema with a
 * service function, which runs inside `wrapped` so that failures of all three are handled alike.
 */
import { wrapped } from '../../core/errors'
import { validatedProcedure } from '../../ipc/procedures'
import { generateImage, ImageGeneration } from '../jobs/generateImage'
import { generateGraph, generateText } from './aiService'
import { GraphGeneration, TextGeneration } from './requests'

export const aiRouter = {
	generateImage: validatedProcedure(ImageGeneration, (request) => wrapped(() => generateImage(request))),
	generateGraph: validatedProcedure(GraphGeneration, (request) => wrapped(() => generateGraph(request))),
	generateText: validatedProcedure(TextGeneration, (request) => wrapped(() => generateText(request))),
}
