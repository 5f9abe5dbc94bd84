import type { JsonObjectResult } from './generateJsonObject'

/** The model's answers about a text, or about a part of it, can't be used. */
export class UnusableAnswerError extends Error {}

/** About how long the parts of a cut text are at most. A Chinese character counts as four others. */
const PART_LENGTH = 10_000
const lengthOf = (text: string): number => text.length + 3 * (text.match(/[\u3000-\u9fff\uff00-\uffef]/g)?.length ?? 0)

/**
 * Asks about a text, a second time when the answer can't be used. If the text or the answer is too long for the model,
 * it asks about the text in parts, and returns an answer for each.
 */
export async function askInParts<Answer>(
	text: string,
	ask: (part: string) => Promise<JsonObjectResult<Answer>>,
): Promise<Answer[]> {
	let answer = await ask(text)
	if (!answer.success && !answer.isCutOff) answer = await ask(text)
	if (answer.success) return [answer.value]
	const parts = answer.isCutOff ? cutText(text, Math.max(2, Math.ceil(lengthOf(text) / PART_LENGTH))) : []
	if (parts.length < 2) {
		// A model that can't even answer about a word has a limit that is too low, so other texts would fail too.
		throw answer.isCutOff ? new Error(answer.error) : new UnusableAnswerError(answer.error)
	}
	const answers: Answer[] = []
	// Asks about one part after another, because other scenes may be read at the same time. More requests at once could
	// be too many.
	for (const part of parts) answers.push(...(await askInParts(part, ask)))
	return answers
}

/** Cuts a text into about `count` parts of similar length, between paragraphs, or else lines, sentences or words. */
function cutText(text: string, count: number): string[] {
	const gaps = [/(?<=\n[ \t]*\n)/, /(?<=\n)/, /(?<=[.!?。！？])/, /(?<=[\s,;，、；])/]
	const pieces = gaps.map((gap) => text.split(gap))
	const enough = pieces.find(({ length }) => length >= count) ?? pieces.at(-1)!
	const parts: string[] = []
	let done = 0
	for (const piece of enough) {
		// A piece goes into the part in which its middle lies.
		const part = Math.floor(((done + piece.length / 2) / text.length) * count)
		parts[part] = (parts[part] ?? '') + piece
		done += piece.length
	}
	return parts.map((part) => part.trim()).filter(Boolean)
}
