import type { ParsedShot } from './shotSchema'

/** A screenplay as a text model has read it, and as people go on with it. Plugins may write any of it. */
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
	/** Its own for good, from 0: all ids come from it. Its place is that in the list. */
	index: number
	/** From 0; absent in a script without episodes. */
	epIndex?: number
	/** The episode that the ids of its shots name, where that isn't the one that it is in by now. */
	idEpisode?: number
	/** With which text it came, where others were appended to the first one. */
	part?: number
	heading: string
	/** Its text has no heading: a model has given it that title. Scenes of earlier releases don't tell. */
	isUntitled?: boolean
	summary: string
	characters: string[]
	location: string
	/** One of `TIMES_OF_DAY`. */
	timeOfDay: string
	beats: ScriptBeat[]
	shots: ParsedShot[]
	extras?: Record<string, unknown>
	/** What the screenplay says, heading included. */
	text?: string
	/** It has another text by now, which no model could read yet. */
	isOutdated?: true
	/** When it was read again, where that is so. Milliseconds since 1970. */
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
	/** What was parsed. */
	rawText: string
	/** Where in it each text begins that was appended. */
	joints?: number[]
	result: ParsedScript
	/** What the scenes were that earlier drafts had, with their shots as people had left them. */
	former?: ParsedScene[]
}

/** Stands in place of what a scene says that no model could read. */
export const UNREAD = '(parse failed)'

/** Where a scene plays, as its screenplay says it: a title that a model has made up is no place. */
export const placeIn = ({ heading, isUntitled }: Pick<ParsedScene, 'heading' | 'isUntitled'>): string =>
	isUntitled ? '' : heading

export const isUnread = ({ summary, isOutdated }: ParsedScene): boolean => summary === UNREAD || isOutdated === true

/** A scene's shots by its id. */
export type StoredShots = Readonly<Record<string, ParsedShot[] | undefined>>

/** What plugins call the project that is open. */
export const DEFAULT_PROJECT_ID = 'default'

/** What people have made of a script's scenes, each by the scene's id. */
export interface SceneEdits {
	/** A scene without a list shows its parsed shots. */
	shots: Record<string, ParsedShot[]>
	scenePromptTags: Record<string, unknown>
	/** By scene and field. */
	sceneFieldRoutes: Record<string, Record<string, unknown[]>>
}

/** What people have made of the newest script of a project. */
export interface StoryboardProject extends SceneEdits {
	id: typeof DEFAULT_PROJECT_ID
	updatedAt: number
	/** Whose scenes the edits belong to. */
	scriptId?: string
	/** A copy of the storyboard that all projects had in common: the jobs of that time are its own too. */
	hasCommonJobs?: true
	/** Those of the scripts before it, by script. */
	earlierEdits: Record<string, SceneEdits>
	/** The highest number that a shot of each scene has ever had. */
	shotNumbers: Record<string, number>
	/** The shape of the film's pictures, such as "16:9"; nothing until somebody has chosen one. */
	ratio: string | null
	scriptDoc: unknown
	/** By base name. */
	characterColors: Record<string, string>
	parserSchema: unknown
	/** The chosen picture or film by frame key; empty once cleared. */
	storyboardFrames: Record<string, string>
	storyboardVariants: Record<string, string[]>
	/** What pictures were made for, or picked for: its shot's words, its style and its shape, each with their addresses. */
	storyboardBriefs: Record<string, string[]>
	projectAssets: Record<string, unknown>
}
