import * as z from 'zod'
import type { WaitingForCanvas } from '#shared'
import { validatedProcedure } from '../../../ipc/procedures'
import { canvasIsOpen } from '../../canvas/firstCanvas'
import { ShownNode, showNode } from '../../canvas/showNode'
import { findCanvasOf } from '../../canvas/store'
import { findPlannedCanvasOf, plansWaitingFor } from './canvasPlans'

/** What came for the canvas while no page showed it. Pages ask once its board is loaded. */
export const waitingForCanvas = validatedProcedure(
	z.object({ canvasId: z.string() }),
	({ canvasId }): WaitingForCanvas => {
		canvasIsOpen()
		return { plans: plansWaitingFor(canvasId) }
	},
)

/** A node that people have yet to agree to is on a card in the chat of its canvas. */
export const focusNode = validatedProcedure(ShownNode, async (node) =>
	showNode(node, (await findCanvasOf(node.nodeId)) ?? findPlannedCanvasOf(node.nodeId)),
)
