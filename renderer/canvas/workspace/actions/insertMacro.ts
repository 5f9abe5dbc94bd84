import { translateStored } from '../../../app/locale'
import { growGroups } from '../../groups/fitContainers'
import { instantiateMacro } from '../../macros/instantiateMacro'
import { isInsertableMacro } from '../../macros/macroTemplate'
import { setSelectedNodeIds, useCanvas } from '../../store'
import { completeEdges, completeNode } from '../completeBoard'
import { showToast } from '../feedback'
import { edit } from '../steps'
import { layerForNewNodes, viewCentre } from './place'

/** Adds a template's nodes and edges in the middle of the view; what is no template is ignored. */
export function insertMacro(template: unknown): void {
	if (!isInsertableMacro(template)) return
	const centre = viewCentre()
	const corner = { x: centre.x - 200, y: centre.y - 100 }
	const { newNodes, newEdges } = instantiateMacro(template, corner, layerForNewNodes())
	const added = newNodes.map(completeNode)
	const wires = completeEdges(newEdges)
	const { nodes, edges } = useCanvas.getState()
	edit({ nodes: growGroups([...nodes, ...added]), edges: [...edges, ...wires] })
	setSelectedNodeIds(added.map((node) => node.id))
	const counts = { name: template.name, nodes: added.length, edges: wires.length }
	showToast(translateStored('canvas.toast.macroInserted', counts), 'success')
}
