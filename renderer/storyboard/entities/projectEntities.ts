import { type ParsedScene, personKey, pictureOf, placeIn, sceneId, spelledBest, withoutVoiceNote } from '#shared'

/** In the order of all lists. */
export const ENTITY_CATEGORIES = ['character', 'scene', 'prop', 'costume', 'weapon'] as const
export type EntityCategory = (typeof ENTITY_CATEGORIES)[number]

/** Somebody or something that a screenplay's scenes name, with all that people have settled about it. */
export interface ProjectEntity {
	/** Its category and name: the next parse finds it by them. */
	id: string
	name: string
	category: EntityCategory
	/** The ids of the scenes that it is in, as of the last parse that named it. */
	mentions: string[]
	description: string | null
	cover: string | null
	/** What people note about it, by name. */
	attributes: Record<string, string>
	/** Of its cover. How far one is that is being made, only its job tells. */
	status: 'pending' | 'generated'
	/** Absent where something else than a parse has made the entity. */
	presentInLatestParse?: boolean
	/** Its pictures by slot, oldest first. */
	slots: Record<string, string[]>
	/** The one of them that each slot shows. */
	slotCovers: Record<string, string>
}

/** All entities of the project by id; lists keep their order. */
export type Entities = Readonly<Record<string, ProjectEntity>>

type FoundEntity = Pick<ProjectEntity, 'category' | 'name' | 'mentions'>

export const entityId = (category: EntityCategory, name: string): string =>
	`${category}:${name.trim().replace(/\s+/g, ' ')}`

/** By which it is found in screenplays: names are one whatever their case. */
export const entityKey = (category: EntityCategory, name: string): string =>
	entityId(category, category === 'character' ? personKey(name) : name).toLowerCase()

/** Whom and what the scenes name, by key, as they appear. */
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

/** What a new parse lacks stays as it is, marked absent; what it names keeps all that people have made of it. */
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

/** Earlier releases kept "Mara" and "MARA" apart. One of them stands for both: that with a picture. */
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

/** By its id, or by the key of its name. */
export const findEntity = (entities: readonly ProjectEntity[], wanted: string): ProjectEntity | undefined =>
	entities.find(({ id }) => id === wanted) ?? chosenByKey(entities).get(wanted)

function rankOf(entity: ProjectEntity): number {
	const [isPresent, isPictured] = [!isAbsent(entity), pictureOf(entity) !== undefined]
	// Whoever clears the cover of one wants a new one, not that of the other.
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

/** Would the merged entities say nothing new? Their order alone is no news. */
export function sameProjectAssets(stored: Entities, merged: Entities): boolean {
	const factsOf = ({ name, category, mentions, presentInLatestParse }: ProjectEntity) =>
		JSON.stringify([name, category, mentions, presentInLatestParse])
	const ids = Object.keys(merged)
	return (
		ids.length === Object.keys(stored).length &&
		ids.every((id) => stored[id] && factsOf(stored[id]) === factsOf(merged[id]!))
	)
}

/** Whom and what the newest draft no longer names stands last. */
export const inLatestFirst = (entities: readonly ProjectEntity[]): ProjectEntity[] =>
	entities.toSorted((a, b) => Number(isAbsent(a)) - Number(isAbsent(b)))

export const isAbsent = ({ presentInLatestParse }: ProjectEntity): boolean => presentInLatestParse === false

export const groupEntitiesByCategory = (entities: readonly ProjectEntity[]) =>
	ENTITY_CATEGORIES.map((category) => ({
		category,
		items: inLatestFirst(entities.filter((entity) => entity.category === category)),
	})).filter(({ items }) => items.length > 0)

/** Nobody pays for those that the screenplay has no more. */
export const lacksCover = (entity: ProjectEntity): boolean => !entity.cover && !isAbsent(entity)
