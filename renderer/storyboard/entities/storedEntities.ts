import { DEFAULT_PROJECT_ID, mapValues, type ParsedScene, reason } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { mainQueryClient } from '../../frame/windows/mainQueryClient'
import { queryCatalog } from '../queryCatalog'
import { storeEdit } from '../storeEdit'
import {
	type Entities,
	extractProjectEntities,
	mergeProjectEntities,
	type ProjectEntity,
	sameProjectAssets,
} from './projectEntities'

const PROJECT = { projectId: DEFAULT_PROJECT_ID }
const { queryKey, ...stored } = queryCatalog.project.getAssets.queryOptions(PROJECT)

export const entitiesQuery = { ...stored, queryKey, queryFn: async () => readEntities(await stored.queryFn()) }

/** The page's copy, which is ahead of what is stored. Nothing until it was read once. */
const shownEntities = (): Entities | undefined => mainQueryClient.getQueryData<Entities>(queryKey)

const NO_ENTITIES: Entities = {}
export const entitiesNow = (): Entities => shownEntities() ?? NO_ENTITIES
export const entityNow = (id: string): ProjectEntity | undefined => shownEntities()?.[id]

/** Plugins may have written any of it. */
const readEntities = (entities: Readonly<Record<string, unknown>>): Entities =>
	mapValues(entities, (stored, id) => {
		const entity = { ...(stored as Partial<ProjectEntity> | null), id }
		// Only this page makes covers: one that it doesn't know of ended with the app.
		const isCutShort = entity.status === 'generating' && entityNow(id)?.status !== 'generating'
		return {
			...entity,
			name: entity.name ?? id.slice(id.indexOf(':') + 1),
			category: entity.category ?? 'prop',
			mentions: entity.mentions ?? [],
			description: entity.description ?? null,
			cover: entity.cover ?? null,
			attributes: entity.attributes ?? {},
			slots: entity.slots ?? {},
			slotCovers: entity.slotCovers ?? {},
			status: isCutShort ? 'failed' : (entity.status ?? 'pending'),
			...(isCutShort && { lastError: reason('appClosed') }),
		}
	})

/** Changes an entity as it is at this moment, and stores it. One that is gone stays gone. */
export function patchEntity(
	id: string,
	patch: Partial<ProjectEntity> | ((entity: ProjectEntity) => Partial<ProjectEntity>),
): void {
	const before = entityNow(id)
	if (!before) return
	const entity = { ...before, ...(typeof patch === 'function' ? patch(before) : patch) }
	mainQueryClient.setQueryData(queryKey, { ...shownEntities(), [id]: entity })
	// It is stored as it is here: there is nothing to read again, with each key that somebody types.
	void storeEdit([], () => ipcClient.project.setAsset.invoke({ ...PROJECT, entityId: id, entity }))
}

/** Changes them all at once. */
function setEntities(assets: Entities): void {
	mainQueryClient.setQueryData(queryKey, assets)
	void storeEdit([queryKey], () => ipcClient.project.setAssets.invoke({ ...PROJECT, assets }))
}

/** The same for many: a long screenplay has hundreds. */
export const patchEntities = (ids: ReadonlySet<string>, patch: Partial<ProjectEntity>): void =>
	setEntities(mapValues(shownEntities() ?? {}, (entity) => (ids.has(entity.id) ? { ...entity, ...patch } : entity)))

/** Takes in what the latest parse names, once it is known what is stored. */
export function reconcileProjectAssets(scenes: readonly ParsedScene[]): void {
	const known = shownEntities()
	if (!known) return
	const assets = mergeProjectEntities(extractProjectEntities(scenes), known)
	if (!sameProjectAssets(known, assets)) setEntities(assets)
}
