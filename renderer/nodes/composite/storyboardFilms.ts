import type { CanvasNode } from '#shared'

/** What storyboards bring to a composite. */
export interface StoryboardFilms {
	/** By script node: those that stand in the places of its shots, in the order of the shots. */
	films: ReadonlyMap<string, readonly string[]>
	/** How many of these shots have none. */
	missing: number
	/** Their shape. */
	ratio?: string
}

const NONE: StoryboardFilms = { films: new Map(), missing: 0 }
let useFilms = (_boards: readonly CanvasNode[]) => NONE

/** Storyboards stand above the nodes, and answer here also while theirs is off screen. */
export function registerStoryboardFilms(hook: typeof useFilms): void {
	useFilms = hook
}

/** Of the script nodes among the sources: all on a canvas show one storyboard, or a chapter of it. */
export function useStoryboardFilms(sources: readonly CanvasNode[]): StoryboardFilms {
	const boards = sources.filter(({ type }) => type === 'script')
	const films = useFilms(boards)
	return boards.length > 0 ? films : NONE
}
