import type { CanvasNode } from '#shared'

/** What a storyboard brings to a composite. */
interface StoryboardFilms {
	/** Those that stand in the places of its shots, in the order of the shots. */
	films: readonly string[]
	/** How many shots have none. */
	missing: number
	/** Their shape. */
	ratio?: string
}

const NONE: StoryboardFilms = { films: [], missing: 0 }
let useFilms = () => NONE

/** Storyboards stand above the nodes, and answer here also while theirs is off screen. */
export function registerStoryboardFilms(hook: () => StoryboardFilms): void {
	useFilms = hook
}

export const isStoryboard = ({ type }: CanvasNode): boolean => type === 'script'

/** Of the one storyboard that all script nodes on a canvas show, if one of them is among the sources. */
export function useStoryboardFilms(sources: readonly CanvasNode[]): StoryboardFilms {
	const films = useFilms()
	return sources.some(isStoryboard) ? films : NONE
}
