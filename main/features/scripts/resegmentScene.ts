import type { ParsedShot } from '#shared'
import { askInParts, UnusableAnswerError } from './askInParts'
import { generateJsonObject } from './generateJsonObject'
import type { ResegmentRequest } from './requests'
import { buildResegmentPrompt, ResegmentAnswer } from './scriptSchema'

/** Has a model divide a scene into new shots. Returns none if its answers can't be used. Nothing is stored. */
export async function resegmentScene(
	{ sceneHeading, sceneText, prompt, providerId, model }: ResegmentRequest,
	generate = generateJsonObject,
): Promise<{ shots: ParsedShot[] }> {
	try {
		const answers = await askInParts(sceneText, (part) =>
			generate({
				prompt: buildResegmentPrompt(sceneHeading, part, prompt),
				schema: ResegmentAnswer,
				providerId,
				model,
			}),
		)
		return { shots: answers.flatMap(({ shots }) => shots) }
	} catch (error) {
		if (error instanceof UnusableAnswerError) return { shots: [] }
		throw error
	}
}
