import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { notifyProvidersChanged } from '../../ipc/push'
import { readReadiness } from './readReadiness'
import { clearRoute, listRoutes, resolveRoute, setRoute, taskRouteSchema } from './routes'

export const routesRouter = {
	list: invokeProcedure(listRoutes),
	/** The provider and the model that serve the task now. Fails with the reason if there are none. */
	resolve: validatedProcedure(taskRouteSchema.shape.task, (task) => wrapped(() => resolveRoute(task))),
	readiness: invokeProcedure(readReadiness),
	set: validatedProcedure(taskRouteSchema, (route) => wrapped(() => notifyProvidersChanged(setRoute(route)))),
	clear: validatedProcedure(taskRouteSchema.pick({ task: true }), ({ task }) =>
		wrapped(async () => {
			await notifyProvidersChanged(clearRoute(task))
			return { success: true }
		}),
	),
}
