import type { JobInput } from './jobInput'

/** Where a job asks its storyboard once its turn has come. */
export interface StoryboardDesk {
	/** People have deleted what it is for. */
	isPlaceGone(input: JobInput): Promise<boolean>
	/** What a text model makes of it. */
	writeText(request: { system: string; prompt: string }): Promise<string>
}

let desk: StoryboardDesk | undefined

/** Storyboards stand above jobs: they come here. */
export const setStoryboardDesk = (storyboards: StoryboardDesk): void => {
	desk = storyboards
}

export const storyboardDesk = (): StoryboardDesk => desk!
