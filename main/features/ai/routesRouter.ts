/*
 * Hands the listing, setting and clearing of task routes to `./routes`. Input is checked against
 * the route schema first, of which clearing needs only `task`.
 */
import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { clearRoute, listRoutes, setRoute, taskRouteSchema } from './routes'

export const routesRouter = {
	list: invokeProcedure(listRoutes),
	set: validatedProcedure(taskRouteSchema, (route) => wrapped(() => setRoute(route))),
	clear: validatedProcedure(taskRouteSchema.pick({ task: true }), ({ task }) =>
		wrapped(async () => {
			await clearRoute(task)
			return { success: true }
		}),
	),
}
