import * as z from 'zod'
import type { WaitingForCanvas } from '#shared'
import { validatedProcedure } from '../../../ipc/procedures'
import { canvasIsOpen } from '../../canvas/firstCanvas'
import { plansWaitingFor } from './canvasPlans'

/** What came for the canvas while no page showed it. Pages ask once its board is loaded. */
export const waitingForCanvas = validatedProcedure(
	z.object({ canvasId: z.string() }),
	({ canvasId }): WaitingForCanvas => {
		canvasIsOpen()
		return { plans: plansWaitingFor(canvasId) }
	},
)
