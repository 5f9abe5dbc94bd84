import { ipcClient } from '../core/ipcClient'
import { changeStoryNode } from './changeStoryNode'
import { openEntity } from './entities/openEntity'
import { type EntityCategory, entityKey } from './entities/projectEntities'
import { openProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import type { SceneFieldDef } from './sceneFields'
import { storeEdit } from './storeEdit'

/** For each field that lists entities of a scene, the category of these entities. */
const CATEGORIES: Partial<Record<string, EntityCategory>> = { chars: 'character', props: 'prop', costume: 'costume' }

export const canRoute = ({ key }: SceneFieldDef): boolean => key in CATEGORIES

interface RoutedValue {
	nodeId: string
	scene: string
	field: SceneFieldDef
	value: string
}

/** Stores the value as the one picked for the scene's field, and shows the entity of that name in the assets stage. */
export function routeValue({ nodeId, scene, field: { key }, value }: RoutedValue): void {
	const project = { projectId: openProject() }
	void storeEdit([queryCatalog.project.getSceneFieldRoutes.queryKey(project)], () =>
		ipcClient.project.setSceneFieldRoutes.invoke({ ...project, sceneId: scene, fieldKey: key, values: [value] }),
	)
	openEntity(entityKey(CATEGORIES[key]!, value))
	changeStoryNode(nodeId, { stage: 'assets' })
}
