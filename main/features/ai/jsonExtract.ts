/** What follows a model's thinking, where it shows that in its answer. Nothing does if the answer was cut off before. */
export const stripThinking = (text: string): string =>
	(text.split(/<\/think\s*>/i).at(-1) ?? text).replace(/^\s*<think\s*>[\s\S]*/i, '')

/** Where JSON may stand in a model's answer, the likeliest first: alone, fenced, or among prose. */
export function jsonCandidates(text: string): string[] {
	const found = [stripThinking(text), text].flatMap((text) => [
		text,
		/```(?:json)?\s*([\s\S]*?)```/i.exec(text)?.[1] ?? '',
		text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1),
	])
	const withoutTrailingCommas = found.map((candidate) => candidate.replace(/,(?=\s*[}\]])/g, ''))
	const trimmed = [...found, ...withoutTrailingCommas].map((candidate) => candidate.trim())
	return [...new Set(trimmed)].filter(Boolean)
}

/** Null when nothing in the answer is JSON. */
export function extractJson(text: string): unknown {
	for (const candidate of jsonCandidates(text)) {
		try {
			return JSON.parse(candidate)
		} catch {}
	}
	return null
}
