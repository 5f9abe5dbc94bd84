import { type ParsedScene, sceneId, withoutVoiceNote } from '#shared'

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

/** Whom and what the scenes name, by id, as they appear. */
export function extractProjectEntities(scenes: readonly ParsedScene[]): Map<string, FoundEntity> {
	const found = new Map<string, FoundEntity>()
	for (const { index, heading, characters, shots } of scenes) {
		const scene = sceneId(index)
		const mention = (category: EntityCategory, names: (string | null | undefined)[]) => {
			for (const name of names.map((name) => name?.trim())) {
				if (!name) continue
				const id = entityId(category, name)
				const entity = found.get(id) ?? { category, name, mentions: [] }
				found.set(id, entity)
				if (entity.mentions.at(-1) !== scene) entity.mentions.push(scene)
			}
		}
		mention('scene', [heading])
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
	const absent = Object.values(stored).filter(({ id }) => !found.has(id))
	const present = [...found].map(([id, entity]) => ({ ...(stored[id] ?? newEntity(id)), ...entity }))
	return Object.fromEntries([
		...absent.map((entity) => [entity.id, { ...entity, presentInLatestParse: false }]),
		...present.map((entity) => [entity.id, { ...entity, presentInLatestParse: true }]),
	])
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

const isAbsent = ({ presentInLatestParse }: ProjectEntity): boolean => presentInLatestParse === false

export const groupEntitiesByCategory = (entities: readonly ProjectEntity[]) =>
	ENTITY_CATEGORIES.map((category) => ({
		category,
		items: inLatestFirst(entities.filter((entity) => entity.category === category)),
	})).filter(({ items }) => items.length > 0)

/** Nobody pays for those that the screenplay has no more. */
export const lacksCover = (entity: ProjectEntity): boolean => !entity.cover && !isAbsent(entity)
