import type { CanvasNode } from '#shared'

/** What storyboards bring to a composite. */
export interface StoryboardFilms {
	/** The films that the shots of each script node show, in the order of the shots. Keyed by the node's id. */
	films: ReadonlyMap<string, readonly string[]>
	/** How many of these shots have no film. */
	missing: number
	/** The aspect ratio of the films. */
	ratio?: string
}

const NONE: StoryboardFilms = { films: new Map(), missing: 0 }
let useFilms = (_boards: readonly CanvasNode[]) => NONE

/**
 * `renderer/storyboard/` registers its hook here, because nodes can't import from there. The hook also knows the films
 * of script nodes that are off screen.
 */
export function registerStoryboardFilms(hook: typeof useFilms): void {
	useFilms = hook
}

/** The films of the script nodes among the sources. On one canvas, all of these show the same storyboard. */
export function useStoryboardFilms(sources: readonly CanvasNode[]): StoryboardFilms {
	const boards = sources.filter(({ type }) => type === 'script')
	const films = useFilms(boards)
	return boards.length > 0 ? films : NONE
}
