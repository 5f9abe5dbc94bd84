import * as z from 'zod'
import type { WaitingForCanvas } from '#shared'
import { validatedProcedure } from '../../../ipc/procedures'
import { canvasIsOpen } from '../../canvas/firstCanvas'
import { plansWaitingFor } from './canvasPlans'

/** The pending plans of a canvas. Pages ask for them only after they have loaded its board. */
export const waitingForCanvas = validatedProcedure(
	z.object({ canvasId: z.string() }),
	({ canvasId }): WaitingForCanvas => {
		canvasIsOpen()
		return { plans: plansWaitingFor(canvasId) }
	},
)
