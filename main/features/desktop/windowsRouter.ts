import * as z from 'zod'
import { definedOnly } from '#shared'
import { openRoleWindow, WINDOW_ROLES } from '../../core/windowManager'
import { validatedProcedure } from '../../ipc/procedures'

const role = z.enum(WINDOW_ROLES)
const request = z.union([
	role.transform((role) => ({ role, tab: undefined })),
	z.object({
		role,
		tab: z.string().optional(),
		traceId: z.string().optional(),
		/** The provider to show in the settings, given by its id, its name or its vendor type. */
		provider: z.string().optional(),
		/** What the user has to correct there, such as `key` or `models`. */
		field: z.string().optional(),
	}),
])

export const windowsRouter = {
	open: validatedProcedure(request, async ({ role, tab, ...place }) => ({
		success: true,
		windowId: await openRoleWindow(role, tab, definedOnly(place)),
	})),
}
