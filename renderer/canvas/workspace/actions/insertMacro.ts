/*
 * Turns a template into new nodes and edges on the open canvas. The value is checked before
 * anything is read from the canvas, and all additions go into one `edit`, so that a single undo
 * removes them.
 */
import { isInsertableMacro } from '#shared'
import { translateStored } from '../../../core/locale'
import { growGroups } from '../../groups/fitContainers'
import { instantiateMacro } from '../../macros/instantiateMacro'
import { readMacro } from '../../macros/macroTemplate'
import { useCanvas } from '../../store'
import { showToast } from '../feedback'
import { edit } from '../steps'
import { showNodes } from './moveView'
import { layerForNewNodes, viewCentre } from './place'

/** Adds a template's nodes and edges in the middle of the view; what is no template is ignored. */
export function insertMacro(value: unknown): void {
	const template = isInsertableMacro(value) && readMacro(value)
	if (!template) return
	const centre = viewCentre()
	// The template is placed by its corner, not its centre: a view centred on (500, 300) gives the
	// corner (300, 200).
	const corner = { x: centre.x - 200, y: centre.y - 100 }
	const { newNodes, newEdges } = instantiateMacro(template, corner, layerForNewNodes())
	const { nodes, edges } = useCanvas.getState()
	edit({ nodes: growGroups([...nodes, ...newNodes]), edges: [...edges, ...newEdges] })
	// Must follow `edit`, because `showNodes` skips ids that aren't on the board yet.
	showNodes(newNodes.map(({ id }) => id))
	const counts = { name: template.name, nodes: newNodes.length, edges: newEdges.length }
	showToast(translateStored('canvas.toast.macroInserted', counts), 'success')
}
