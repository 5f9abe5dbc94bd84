import type { CanvasNode, PluginManifest } from '#shared'
import type { CanvasFacade } from '../canvas/canvasFacade'

/**
 * Trust decides what a plugin is offered, but is no protection, because plugins run in the app's own page and can get
 * around it.
 */
export const isTrusted = ({ trust }: PluginManifest): boolean => trust === 'trusted'

const REFUSED = [
	...(['addNode', 'updateNode', 'deleteNode', 'addEdge', 'deleteEdge'] as const),
	...(['setViewport', 'executeAutoLayout', 'runAtomic', 'applyOps'] as const),
]
const VISUAL_FIELDS = ['color', 'label', 'icon', 'description']

/**
 * The canvas for plugins with `trust: 'safe'`. The functions in `REFUSED` throw, and `setNodeVisual` only changes the
 * fields in `VISUAL_FIELDS`.
 */
export function restrictCanvasForSafeTier(canvas: CanvasFacade): CanvasFacade {
	const refusals = REFUSED.map((name) => {
		const refuse = () => {
			throw new Error(`[plugin-host] "canvas.${name}" restricted in safe-tier`)
		}
		return [name, refuse]
	})
	return {
		...canvas,
		...Object.fromEntries(refusals),
		setNodeVisual(id: string, fields: Partial<CanvasNode>): void {
			const rejected = Object.keys(fields).filter((field) => !VISUAL_FIELDS.includes(field))
			if (rejected.length > 0) {
				throw new Error(
					`[plugin-host] setNodeVisual: rejected non-visual fields: ${rejected.join(', ')} (allowed: ${VISUAL_FIELDS.join(', ')})`,
				)
			}
			if (Object.keys(fields).length > 0) canvas.updateNode(id, fields)
		},
	}
}

export const restricted = (what: string) => (): Promise<never> =>
	Promise.reject(new Error(`[plugin-host] ${what} restricted in safe-tier`))
