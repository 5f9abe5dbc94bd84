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

/**
 * The pictures of a shot's cast and place that the user has left out, by shot. They are forgotten when the page closes.
 */
const useLeftOut = createInProjects<Readonly<Record<string, string[] | undefined>>>({})
const NONE: string[] = []

export const useCastLeftOut = (shotId: string): readonly string[] => useLeftOut((leftOut) => leftOut[shotId] ?? NONE)

export const toggleCast = (shotId: string, url: string): void =>
	useLeftOut.setState((leftOut) => ({ [shotId]: toggleCapped(leftOut[shotId] ?? [], url, Number.POSITIVE_INFINITY) }))

interface LentImage extends ExtractedImage {
	/** The id of the entity that the picture belongs to. */
	lender: string
}

/** The picture of each entity, by `entityKey`. */
type Pictures = ReadonlyMap<string, LentImage>

const found = new WeakMap<Entities, Pictures>()

/** One picture of each entity that has any. */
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
	/** Found by the whole heading, because a picture of the place by night would darken a scene by day. */
	place: LentImage[]
}

/** The pictures of a shot's characters, each once, and of its place. */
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
 * How many references a picture can get without the user picking them. None if the model for text-to-image takes no
 * pictures, because the order would then need another model. None either if that model is unknown, because it may take
 * no pictures.
 */
function unaskedCap(painter: Runner, imageEditor: Runner): number {
	const isKnown = painter.maxRefImages || modelRecordOf(painter.type, painter.modelId ?? '')
	return isKnown && imageEditor.providerId && picturesFor(painter, 'Image') > 0 ? picturesFor(imageEditor, 'Image') : 0
}

/** The pictures of a shot that the user has picked as references for its next one. */
export const pickedReferences = (shotId: string, frames: Frames, picks: readonly number[]): Reference[] =>
	frameSlots(shotId, frames).flatMap(({ index, fileId, label }) =>
		fileId && picks.includes(index) ? [{ coverFileId: fileId, name: label }] : [],
	)

/** Loads what `referencesNow` needs. */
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
 * The references for a shot's next picture when the user can't check them, as in a batch. Those that the user has
 * picked come first, then the cast, then what is wired into the storyboard, then the place.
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

/**
 * Maps each reference that shows an entity to the id of that entity. If the entity has another picture when the job is
 * sent, the job takes that one.
 */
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

/** The pictures of a shot's cast and place that its drawer offers as references for the next picture. */
export function useCastReferences(shot: ShotRecord, chosen?: ModelRef): Shown {
	const cap = unaskedCap(useRunner('text-to-image', chosen), useRunner('image-to-image', chosen))
	const { data } = useQuery(entitiesQuery(useOpenProject()))
	return cap > 0 && data ? shownIn(shot, data) : { cast: [], place: [] }
}

/** `referencesNow` for components. They render again when models, entities or the storyboard's material change. */
export function useReferencesNow(): typeof referencesNow {
	useRunner('text-to-image')
	useRunner('image-to-image')
	useQuery(entitiesQuery(useOpenProject()))
	useStoryMaterial()
	return referencesNow
}
