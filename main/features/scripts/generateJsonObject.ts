import type * as z from 'zod'
import { errorText, isCutOff, isReason, reason, reasonText, sentenceOf, withDetail } from '#shared'
import { isJson } from '../../core/jsonFile'
import { type GeneratedText, generateText } from '../ai/aiService'
import type { TextGeneration } from '../ai/requests'
import type { Choice } from '../providers/findServing'

export type JsonObjectResult<Value> =
	| { success: true; value: Value }
	/** `isCutOff`: the request or the answer was too long for the model. */
	| { success: false; raw: string; error: string; isCutOff: boolean }

type JsonObjectRequest<Schema> = Omit<TextGeneration, 'skills' | 'skillOptions'> &
	Pick<Choice, 'isAgreed'> & { schema: Schema }

/** Asks the text model once for an object of a certain form. Throws if the model answers nothing. */
export async function generateJsonObject<Schema extends z.ZodType>({
	schema,
	...request
}: JsonObjectRequest<Schema>): Promise<JsonObjectResult<z.output<Schema>>> {
	let answer: GeneratedText
	try {
		answer = await generateText(request)
	} catch (error) {
		if (!isReason(error, 'textTooLong')) throw error
		return { success: false, raw: '', error: errorText(error), isCutOff: true }
	}
	const { text, stopReason } = answer
	const { json: raw, via } = locateJsonText(text)
	const cut = isCutOff(stopReason)
	const failure = (error: string) =>
		({ success: false, raw, error: cut ? reasonText('answerCutOff') : error, isCutOff: cut }) as const
	let value: unknown
	try {
		value = JSON.parse(raw)
	} catch (error) {
		return failure(sentenceOf(withDetail(reason('notJson', { way: via }), errorText(error))))
	}
	const checked = schema.safeParse(value)
	if (checked.success) return { success: true, value: checked.data }
	const issues = checked.error.issues.slice(0, 3)
	const complaints = issues.map(({ path, message }) => `${path.join('.') || '<root>'}: ${message}`)
	return failure(sentenceOf(withDetail(reason('badForm'), complaints.join('; '))))
}

/** Finds the JSON object in an answer. Models put code fences and explanations around it. */
export function locateJsonText(answer: string): { json: string; via: 'fence' | 'trim' | 'balanced' | 'raw' } {
	const unfenced = stripCodeFence(answer)
	if (unfenced !== answer && isJson(unfenced)) return { json: unfenced, via: 'fence' }
	if (unfenced !== answer.trim() && isJson(unfenced.trim())) return { json: unfenced.trim(), via: 'trim' }
	const balanced = findBalancedObject(answer)
	if (balanced !== null && isJson(balanced)) return { json: balanced, via: 'balanced' }
	return { json: answer, via: 'raw' }
}

const stripCodeFence = (text: string): string => /```(?:json)?([\s\S]*?)```/.exec(text)?.[1]?.trim() || text

/** The text from the first brace to the one that closes it. Braces in quotes don't count. */
function findBalancedObject(text: string): string | null {
	const start = text.indexOf('{')
	if (start < 0) return null
	let depth = 0
	for (const { 0: token, index } of text.slice(start).matchAll(/"[^"\\]*(?:\\[\s\S][^"\\]*)*"?|[{}]/g)) {
		if (token === '{') depth++
		else if (token === '}') depth--
		if (depth === 0) return text.slice(start, start + index + 1)
	}
	return null
}
