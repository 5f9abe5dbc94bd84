import * as z from 'zod'
import { openRoleWindow, WINDOW_ROLES } from '../../core/windowManager'
import { validatedProcedure } from '../../ipc/procedures'

const role = z.enum(WINDOW_ROLES)
const request = z.union([
	role.transform((role) => ({ role, tab: undefined, traceId: undefined })),
	z.object({ role, tab: z.string().optional(), traceId: z.string().optional() }),
])

export const windowsRouter = {
	open: validatedProcedure(request, async ({ role, tab, traceId }) => ({
		success: true,
		windowId: await openRoleWindow(role, tab, traceId === undefined ? {} : { traceId }),
	})),
}
