import type { ParsedScript } from './script'

/** Puts one script after another. What follows without episodes of its own belongs to the last one there is. */
export function joinScripts(first: ParsedScript, second: ParsedScript): ParsedScript {
	const lastEpisode = first.scenes.reduce((last, { epIndex = 0 }) => Math.max(last, epIndex), 0)
	const hasEpisodes = second.scenes.some(({ epIndex }) => epIndex !== undefined)
	const episodeShift = hasEpisodes && first.scenes.length > 0 ? lastEpisode + 1 : lastEpisode
	const sceneShift = first.scenes.reduce((next, { index }) => Math.max(next, index + 1), 0)
	const added = second.scenes.map((scene) => ({
		...scene,
		index: scene.index + sceneShift,
		...((episodeShift > 0 || hasEpisodes) && { epIndex: (scene.epIndex ?? 0) + episodeShift }),
	}))
	const episodes = [
		...(first.episodes ?? []),
		...(second.episodes ?? []).map(({ index, title }) => ({ index: index + episodeShift, title })),
	]
	return { ...first, scenes: [...first.scenes, ...added], ...(episodes.length > 0 && { episodes }) }
}
