import { ipcClient } from '../core/ipcClient'
import { changeStoryNode } from './changeStoryNode'
import { openEntity } from './entities/openEntity'
import { type EntityCategory, entityKey } from './entities/projectEntities'
import { openProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import type { SceneFieldDef } from './sceneFields'
import { storeEdit } from './storeEdit'

/** What the values of a scene's fields are among the project's assets. */
const CATEGORIES: Partial<Record<string, EntityCategory>> = { chars: 'character', props: 'prop', costume: 'costume' }

export const canRoute = ({ key }: SceneFieldDef): boolean => key in CATEGORIES

interface RoutedValue {
	nodeId: string
	scene: string
	field: SceneFieldDef
	value: string
}

/** Keeps the value as the scene's own, and shows it among the assets. */
export function routeValue({ nodeId, scene, field: { key }, value }: RoutedValue): void {
	const project = { projectId: openProject() }
	void storeEdit([queryCatalog.project.getSceneFieldRoutes.queryKey(project)], () =>
		ipcClient.project.setSceneFieldRoutes.invoke({ ...project, sceneId: scene, fieldKey: key, values: [value] }),
	)
	openEntity(entityKey(CATEGORIES[key]!, value))
	changeStoryNode(nodeId, { stage: 'assets' })
}
