import * as z from 'zod'
import type { WaitingForCanvas } from '#shared'
import { validatedProcedure } from '../../../ipc/procedures'
import { canvasIsOpen } from '../../canvas/firstCanvas'
import { plansWaitingFor } from './canvasPlans'

/** The plans that arrived while no page showed the canvas. A page asks for them once it has loaded the board. */
export const waitingForCanvas = validatedProcedure(
	z.object({ canvasId: z.string() }),
	({ canvasId }): WaitingForCanvas => {
		canvasIsOpen()
		return { plans: plansWaitingFor(canvasId) }
	},
)
