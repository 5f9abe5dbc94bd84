import type { ParsedShot } from './shotSchema'

/** A screenplay as a text model has read it. */
export interface ParsedScript {
	title: string
	summary?: string
	scenes: ParsedScene[]
	/** The titles of the episodes; a script without any is one untitled episode. */
	episodes?: { index: number; title: string }[]
	outline?: OutlineNode[]
	characters?: { name: string }[]
}

export interface OutlineNode {
	sceneIndex: number | null
	title: string
	children: OutlineNode[]
}

export interface ParsedScene {
	/** The number of the scene, from 0. Ids are made from it, so it stays when the scene moves in the list. */
	index: number
	/** The episode's index, from 0. `undefined` in a script without episodes. */
	epIndex?: number
	/** The episode's index in the ids of the scene's shots, if the scene has moved to another episode since. */
	idEpisode?: number
	/** The index of the text that the scene came with, if the script consists of several texts. */
	part?: number
	heading: string
	/** The text of the scene has no heading, so a model has made one up. Not known for scenes of earlier releases. */
	isUntitled?: boolean
	summary: string
	characters: string[]
	location: string
	/** One of `TIMES_OF_DAY`. */
	timeOfDay: string
	beats: ScriptBeat[]
	shots: ParsedShot[]
	extras?: Record<string, unknown>
	/** The scene's text in the screenplay, with its heading. */
	text?: string
	/** The text of the scene has changed, but no model could read the new one yet. */
	isOutdated?: true
	/** When a model last read a changed text of the scene. Milliseconds since 1970. */
	changedAt?: number
}

export interface ScriptBeat {
	kind: 'dialogue' | 'action' | 'narration' | 'transition'
	character?: string | null
	text: string
}

/** One parsed screenplay. Times are milliseconds since 1970. */
export interface ScriptRecord {
	id: string
	createdAt: number
	updatedAt: number
	/** The text that was parsed. */
	rawText: string
	/** The positions in `rawText` where appended texts begin. */
	joints?: number[]
	result: ParsedScript
	/** Scenes of earlier drafts, with their shots as the user had left them. */
	former?: ParsedScene[]
}

/** The summary of a scene that no model could read. */
export const UNREAD = '(parse failed)'

/** The heading of a scene, which names its place. Empty if a model has made the heading up. */
export const placeIn = ({ heading, isUntitled }: Pick<ParsedScene, 'heading' | 'isUntitled'>): string =>
	isUntitled ? '' : heading

export const isUnread = ({ summary, isOutdated }: ParsedScene): boolean => summary === UNREAD || isOutdated === true

/** The shots of each scene, by scene id. */
export type StoredShots = Readonly<Record<string, ParsedShot[] | undefined>>

/** The id that plugins use for the open project. */
export const DEFAULT_PROJECT_ID = 'default'

/** The user's changes to the scenes of a script, by scene id. */
export interface SceneEdits {
	/** A scene without a list shows its parsed shots. */
	shots: Record<string, ParsedShot[]>
	scenePromptTags: Record<string, unknown>
	/** By scene id and field. */
	sceneFieldRoutes: Record<string, Record<string, unknown[]>>
}

/** The storyboard of a project, with the user's changes to the newest script. */
export interface StoryboardProject extends SceneEdits {
	id: typeof DEFAULT_PROJECT_ID
	updatedAt: number
	/** The script that the edits belong to. */
	scriptId?: string
	/** This is a copy of the storyboard that all projects once shared. The jobs of that time belong to it too. */
	hasCommonJobs?: true
	/** The edits of earlier scripts, by script id. */
	earlierEdits: Record<string, SceneEdits>
	/** The highest number that a shot of each scene has ever had. */
	shotNumbers: Record<string, number>
	/** The aspect ratio of the film, such as "16:9". `null` until the user chooses one. */
	ratio: string | null
	scriptDoc: unknown
	/** The colours that the user has chosen, by `baseCharacterName`. */
	characterColors: Record<string, string>
	parserSchema: unknown
	/** The picture or film that each slot shows, by frame key. Empty if the user has cleared the slot. */
	storyboardFrames: Record<string, string>
	storyboardVariants: Record<string, string[]>
	/** The URLs of pictures and films by the brief that they were made for, as in `Briefs`. */
	storyboardBriefs: Record<string, string[]>
	projectAssets: Record<string, unknown>
}
