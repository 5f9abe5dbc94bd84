import { mapValues, type ParsedScene } from '#shared'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import type { TextKey } from '../../core/locale'
import { byHand, followByHand } from '../byHand'
import { openProject } from '../openProject'
import { queryCatalog } from '../queryCatalog'
import { storeEdit } from '../storeEdit'
import {
	type Entities,
	extractProjectEntities,
	mergeProjectEntities,
	type ProjectEntity,
	sameProjectAssets,
} from './projectEntities'

export function entitiesQuery(projectId: string) {
	const stored = queryCatalog.project.getAssets.queryOptions({ projectId })
	return { ...stored, queryFn: async () => readEntities(await stored.queryFn()) }
}
const keyOf = (projectId: string) => queryCatalog.project.getAssets.queryKey({ projectId })

/** The page's copy of the entities, which has edits before they are stored. `undefined` until it has been read. */
const shownEntities = (projectId: string): Entities | undefined =>
	mainQueryClient.getQueryData<Entities>(keyOf(projectId))

const NO_ENTITIES: Entities = {}
export const entitiesNow = (projectId = openProject()): Entities => shownEntities(projectId) ?? NO_ENTITIES
export const entityNow = (id: string, projectId = openProject()): ProjectEntity | undefined =>
	shownEntities(projectId)?.[id]

/** Fills in missing fields, because plugins may have stored incomplete entities. */
const readEntities = (entities: Readonly<Record<string, unknown>>): Entities =>
	mapValues(entities, (stored, id) => {
		const entity = { ...(stored as Partial<ProjectEntity> | null), id }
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
			// Earlier releases also stored the status of the cover's job here. Now only the job itself has it.
			status: !entity.status || isOfJob(entity.status) ? 'pending' : entity.status,
		}
	})

const isOfJob = (status: string): boolean => status === 'generating' || status === 'failed'

type Patch = Partial<ProjectEntity> | ((entity: ProjectEntity) => Partial<ProjectEntity>)

/** Changes the current state of an entity. Answers `false` if that can't be stored. A deleted entity stays deleted. */
export async function patchEntity(id: string, patch: Patch, projectId = openProject()): Promise<boolean> {
	const before = entityNow(id, projectId)
	if (!before) return true
	const entity = { ...before, ...(typeof patch === 'function' ? patch(before) : patch) }
	mainQueryClient.setQueryData(keyOf(projectId), { ...shownEntities(projectId), [id]: entity })
	// The main process stores the entity unchanged, so it isn't read again after every key that the user types.
	return await storeEdit([], () => ipcClient.project.setAsset.invoke({ projectId, entityId: id, entity }))
}

/** `patchEntity` for a change by the user, which undo can take back. */
export const editEntity = (id: string, patch: Patch, said?: TextKey): boolean =>
	byHand(() => void patchEntity(id, patch), said)

/** The fields that the user can change. Undo restores each by itself, so a cover that has arrived since then stays. */
const EDITED = ['description', 'cover', 'status', 'attributes', 'slots', 'slotCovers'] as const

for (const field of EDITED)
	followByHand({
		shown: () => mapValues(entitiesNow(), (entity) => entity[field]),
		putBack(values) {
			for (const [id, value] of Object.entries(values)) void patchEntity(id, { [field]: value })
		},
	})

/** Replaces all entities of a project. */
function setEntities(assets: Entities, projectId: string): void {
	const queryKey = keyOf(projectId)
	mainQueryClient.setQueryData(queryKey, assets)
	void storeEdit([queryKey], () => ipcClient.project.setAssets.invoke({ projectId, assets }))
}

/** Merges what the latest parse names into the stored entities. Does nothing until these have been read. */
export function reconcileProjectAssets(scenes: readonly ParsedScene[], projectId: string): void {
	const known = shownEntities(projectId)
	if (!known) return
	const assets = mergeProjectEntities(extractProjectEntities(scenes), known)
	if (!sameProjectAssets(known, assets)) setEntities(assets, projectId)
}
