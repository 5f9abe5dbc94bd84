import { useQuery } from '@tanstack/react-query'
import { peopleIn, pictureOf, type ShotRecord, spelledBest, withoutVoiceNote } from '#shared'
import { modelRecordOf, type Runner } from '#vendors'
import { mainQueryClient } from '../core/answers'
import { loadRunners, type ModelRef, picturesFor, runnerOf, useRunner } from '../nodes/models'
import { chosenByKey, type Entities, entityKey } from './entities/projectEntities'
import { entitiesNow, entitiesQuery } from './entities/storedEntities'
import { type Frames, frameSlots } from './frameSlots'
import { createInProjects, openProject, useOpenProject } from './openProject'
import { useShotSlots } from './production/shotSlots'
import { type ExtractedImage, mergeReferencePool, type Reference, toggleCapped } from './references'
import { materialNow, type StoryMaterial, useStoryMaterial } from './storyMaterial'

/** The pictures of a shot's cast and place that somebody wants to do without, as long as the page is open. */
const useLeftOut = createInProjects<Readonly<Record<string, string[] | undefined>>>({})
const NONE: string[] = []

export const useCastLeftOut = (shotId: string): readonly string[] => useLeftOut((leftOut) => leftOut[shotId] ?? NONE)

export const toggleCast = (shotId: string, url: string): void =>
	useLeftOut.setState((leftOut) => ({ [shotId]: toggleCapped(leftOut[shotId] ?? [], url, Number.POSITIVE_INFINITY) }))

interface LentImage extends ExtractedImage {
	/** The id of who or what has it. */
	lender: string
}

/** By `entityKey`. */
type Pictures = ReadonlyMap<string, LentImage>

const found = new WeakMap<Entities, Pictures>()

/** One of each person and place that has any. */
function picturesIn(entities: Entities): Pictures {
	const known = found.get(entities)
	if (known) return known
	const pictures = [...chosenByKey(Object.values(entities))].flatMap(([key, entity]) => {
		const assetUrl = pictureOf(entity)
		return assetUrl ? [[key, { assetUrl, name: entity.name, lender: entity.id }] as const] : []
	})
	const byKey = new Map(pictures)
	found.set(entities, byKey)
	return byKey
}

interface Shown {
	cast: LentImage[]
	/** The heading's own: a place by night would darken the day. */
	place: LentImage[]
}

/** Of who is in the shot, each once, and of where that is. */
function shownIn({ chars, heading }: Pick<ShotRecord, 'chars' | 'heading'>, entities: Entities): Shown {
	const pictures = picturesIn(entities)
	return {
		cast: peopleIn(chars).flatMap((person) => {
			const picture = pictures.get(entityKey('character', person))
			return picture ? [{ ...picture, name: spelledBest([picture.name, withoutVoiceNote(person)]) }] : []
		}),
		place: [pictures.get(entityKey('scene', heading)) ?? []].flat(),
	}
}

/**
 * How many pictures can go along unasked: a model that nobody knows may take none, and where the chosen one takes none,
 * the order must not go to another service.
 */
function unaskedCap(painter: Runner, redrawer: Runner): number {
	const isKnown = painter.maxRefImages || modelRecordOf(painter.type, painter.modelId ?? '')
	return isKnown && redrawer.providerId && picturesFor(painter, 'Image') > 0 ? picturesFor(redrawer, 'Image') : 0
}

/** The pictures of a shot that people have picked for its next one. */
export const pickedReferences = (shotId: string, frames: Frames, picks: readonly number[]): Reference[] =>
	frameSlots(shotId, frames).flatMap(({ index, fileId, label }) =>
		fileId && picks.includes(index) ? [{ coverFileId: fileId, name: label }] : [],
	)

/** Reads what `referencesNow` goes by. */
export async function loadReferences(projectId: string): Promise<void> {
	await Promise.all([loadRunners(), mainQueryClient.ensureQueryData(entitiesQuery(projectId))])
}

function unaskedCapNow(chosen: ModelRef | undefined): number {
	const asked = { data: { providerId: chosen?.providerId, model: chosen?.modelId } }
	return unaskedCap(runnerOf(asked, 'text-to-image'), runnerOf(asked, 'image-to-image'))
}

interface Going {
	projectId?: string
	model?: ModelRef
	material?: StoryMaterial
}

/**
 * What a shot's next picture is made after where nobody sees them one by one: the picked ones, then its cast, then what is
 * wired into the storyboard, then its place.
 */
export function referencesNow(
	shot: ShotRecord,
	frames: Frames,
	{ projectId = openProject(), model, material = materialNow() }: Going = {},
): string[] {
	const cap = unaskedCapNow(model)
	if (cap === 0) return []
	const leftOut = useLeftOut.of(projectId).getState()[shot.id] ?? NONE
	const picked = pickedReferences(shot.id, frames, useShotSlots.of(projectId).getState().refSelByShot[shot.id] ?? [])
	const { cast, place } = shownIn(shot, entitiesNow(projectId))
	const isWanted = ({ assetUrl }: ExtractedImage) => !leftOut.includes(assetUrl)
	const pool = [...cast.filter(isWanted), ...material.pictures, ...material.stylePictures, ...place.filter(isWanted)]
	return mergeReferencePool(picked, pool, cap).map(({ coverFileId }) => coverFileId)
}

/** By picture, which of a shot's cast and places has lent it: they may have another one when its turn comes. */
export function lendersOf(shot: ShotRecord, urls: readonly string[], projectId?: string): Record<string, string> {
	const { cast, place } = shownIn(shot, entitiesNow(projectId))
	const lent = [...cast, ...place].filter(({ assetUrl }) => urls.includes(assetUrl))
	return Object.fromEntries(lent.map(({ assetUrl, lender }) => [assetUrl, lender]))
}

/** What the storyboard's style adds to the order of a picture that has no references of its own. */
export function styleOfPicture({ styleLine, stylePictures }: StoryMaterial, model?: ModelRef) {
	const refAssetUrls = stylePictures.slice(0, unaskedCapNow(model)).map(({ assetUrl }) => assetUrl)
	return { styleLine, ...(refAssetUrls.length > 0 && { refAssetUrls }) }
}

/** By which pictures of its cast and its place a shot's next one may go, where its drawer is open. */
export function useShown(shot: ShotRecord, chosen?: ModelRef): Shown {
	const cap = unaskedCap(useRunner('text-to-image', chosen), useRunner('image-to-image', chosen))
	const { data } = useQuery(entitiesQuery(useOpenProject()))
	return cap > 0 && data ? shownIn(shot, data) : { cast: [], place: [] }
}

/** The same for a screen, which is drawn again when it has become another answer. */
export function useReferencesNow(): typeof referencesNow {
	useRunner('text-to-image')
	useRunner('image-to-image')
	useQuery(entitiesQuery(useOpenProject()))
	useStoryMaterial()
	return referencesNow
}
