import { type ParsedScene, personKey, pictureOf, placeIn, sceneId, spelledBest, withoutVoiceNote } from '#shared'

/** The categories in the order in which lists show them. */
export const ENTITY_CATEGORIES = ['character', 'scene', 'prop', 'costume', 'weapon'] as const
export type EntityCategory = (typeof ENTITY_CATEGORIES)[number]

/** A character, place or thing that the scenes of a screenplay name, with everything that the user has set for it. */
export interface ProjectEntity {
	/** Made of the category and the name, so the next parse finds the entity again. */
	id: string
	name: string
	category: EntityCategory
	/** The ids of the scenes that name the entity. A parse that no longer names it leaves them unchanged. */
	mentions: string[]
	description: string | null
	cover: string | null
	/** The user's notes about the entity, by name. */
	attributes: Record<string, string>
	/** Whether a cover was generated. While one is being generated, or if that fails, only its job says so. */
	status: 'pending' | 'generated'
	/** Whether the latest parse names the entity. `undefined` if no parse has been merged since a plugin added it. */
	presentInLatestParse?: boolean
	/** The entity's pictures by slot, oldest first. */
	slots: Record<string, string[]>
	/** The picture that each slot shows. */
	slotCovers: Record<string, string>
}

/** All entities of a project, by id. */
export type Entities = Readonly<Record<string, ProjectEntity>>

type FoundEntity = Pick<ProjectEntity, 'category' | 'name' | 'mentions'>

export const entityId = (category: EntityCategory, name: string): string =>
	`${category}:${name.trim().replace(/\s+/g, ' ')}`

/**
 * The key that finds the entity for a name in a screenplay. Case doesn't matter, nor do notes such as "(V.O.)" after
 * the name of a character.
 */
export const entityKey = (category: EntityCategory, name: string): string =>
	entityId(category, category === 'character' ? personKey(name) : name).toLowerCase()

/** The characters, places and props that the scenes name, by `entityKey`, in the order of the scenes. */
export function extractProjectEntities(scenes: readonly ParsedScene[]): Map<string, FoundEntity> {
	const found = new Map<string, FoundEntity>()
	for (const parsed of scenes) {
		const { index, characters, shots } = parsed
		const scene = sceneId(index)
		const mention = (category: EntityCategory, names: (string | null | undefined)[]) => {
			for (const name of names.map((name) => name?.trim())) {
				if (!name) continue
				const key = entityKey(category, name)
				const entity = found.get(key) ?? { category, name, mentions: [] }
				entity.name = spelledBest([entity.name, name])
				found.set(key, entity)
				if (entity.mentions.at(-1) !== scene) entity.mentions.push(scene)
			}
		}
		mention('scene', [placeIn(parsed)])
		const speakers = (shots ?? []).map(({ characters = [], dialogue = [] }) => [
			...characters,
			...dialogue.map(({ character }) => character),
		])
		const people = [...(characters ?? []), ...speakers.flat()]
		mention(
			'character',
			people.map((name) => name && withoutVoiceNote(name)),
		)
		mention(
			'prop',
			(shots ?? []).flatMap(({ props }) => props ?? []),
		)
	}
	return found
}

/**
 * Merges what a new parse names into the stored entities, which keep everything that the user has set. Entities that
 * the parse lacks stay too, with `presentInLatestParse` false.
 */
export function mergeProjectEntities(found: ReadonlyMap<string, FoundEntity>, stored: Entities): Entities {
	const known = chosenByKey(Object.values(stored), ({ id }) => id.toLowerCase())
	const present = [...found].map(([key, entity]) => {
		const before = known.get(key)
		const name = spelledBest([entity.name, before?.name ?? entity.name])
		return { ...(before ?? newEntity(entityId(entity.category, name))), ...entity, name, presentInLatestParse: true }
	})
	const ids = new Set(present.map(({ id }) => id))
	const absent = Object.values(stored).filter(({ id }) => !ids.has(id))
	return Object.fromEntries([
		...absent.map((entity) => [entity.id, { ...entity, presentInLatestParse: false }]),
		...present.map((entity) => [entity.id, entity]),
	])
}

/** Maps each key to one entity. Earlier releases stored "Mara" and "MARA" as two, of which `rankOf` picks one. */
export function chosenByKey(
	entities: readonly ProjectEntity[],
	keyOf = ({ category, name }: ProjectEntity) => entityKey(category, name),
): ReadonlyMap<string, ProjectEntity> {
	const chosen = new Map<string, ProjectEntity>()
	for (const entity of entities) {
		const other = chosen.get(keyOf(entity))
		if (!other || rankOf(entity) < rankOf(other)) chosen.set(keyOf(entity), entity)
	}
	return chosen
}

/** Finds an entity by its id or by its `entityKey`. */
export const findEntity = (entities: readonly ProjectEntity[], wanted: string): ProjectEntity | undefined =>
	entities.find(({ id }) => id === wanted) ?? chosenByKey(entities).get(wanted)

function rankOf(entity: ProjectEntity): number {
	const [isPresent, isPictured] = [!isAbsent(entity), pictureOf(entity) !== undefined]
	// A present entity with a description comes before an absent one with a picture. Otherwise a user who clears a cover
	// would see that of an absent duplicate instead.
	const rank = [isPresent && isPictured, isPresent && entity.description, isPictured, isPresent].findIndex(Boolean)
	return rank < 0 ? Number.POSITIVE_INFINITY : rank
}

const newEntity = (id: string) => ({
	id,
	description: null,
	cover: null,
	attributes: {},
	status: 'pending' as const,
	slots: {},
	slotCovers: {},
})

/** Whether merging a parse has changed nothing. The order of the entities doesn't count. */
export function sameProjectAssets(stored: Entities, merged: Entities): boolean {
	const factsOf = ({ name, category, mentions, presentInLatestParse }: ProjectEntity) =>
		JSON.stringify([name, category, mentions, presentInLatestParse])
	const ids = Object.keys(merged)
	return (
		ids.length === Object.keys(stored).length &&
		ids.every((id) => stored[id] && factsOf(stored[id]) === factsOf(merged[id]!))
	)
}

/** Moves entities to the end if the latest parse no longer names them. */
export const inLatestFirst = (entities: readonly ProjectEntity[]): ProjectEntity[] =>
	entities.toSorted((a, b) => Number(isAbsent(a)) - Number(isAbsent(b)))

export const isAbsent = ({ presentInLatestParse }: ProjectEntity): boolean => presentInLatestParse === false

export const groupEntitiesByCategory = (entities: readonly ProjectEntity[]) =>
	ENTITY_CATEGORIES.map((category) => ({
		category,
		items: inLatestFirst(entities.filter((entity) => entity.category === category)),
	})).filter(({ items }) => items.length > 0)

/**
 * Whether an entity still needs a cover. Those that the latest parse no longer names don't, because covers cost money.
 */
export const needsCover = (entity: ProjectEntity): boolean => !entity.cover && !isAbsent(entity)
