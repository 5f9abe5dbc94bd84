/** Removes the thinking that some models show in their answers. Empty if the answer was cut off during the thinking. */
export const stripThinking = (text: string): string =>
	(text.split(/<\/think\s*>/i).at(-1) ?? text).replace(/^\s*<think\s*>[\s\S]*/i, '')

/**
 * The parts of a model's answer that may be JSON, likeliest first: all of it, a fenced block, or an object in prose.
 */
export function jsonCandidates(text: string): string[] {
	const found = [stripThinking(text), text].flatMap((text) => [
		text,
		/```(?:json)?([\s\S]*?)```/i.exec(text)?.[1] ?? '',
		text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1),
	])
	const withoutTrailingCommas = found.map((candidate) => candidate.replace(/,(?=\s*[}\]])/g, ''))
	const trimmed = [...found, ...withoutTrailingCommas].map((candidate) => candidate.trim())
	return [...new Set(trimmed)].filter(Boolean)
}

/** The JSON in a model's answer, or `null` if there is none. */
export function extractJson(text: string): unknown {
	for (const candidate of jsonCandidates(text)) {
		try {
			return JSON.parse(candidate)
		} catch {}
	}
	return null
}
