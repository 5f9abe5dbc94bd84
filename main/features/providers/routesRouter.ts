import { wrapped } from '../../core/errors'
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { notifyProvidersChanged } from '../../ipc/push'
import { readReadiness } from './readReadiness'
import { clearRoute, listRoutes, resolveRoute, setRoute, taskRouteSchema } from './routes'

export const routesRouter = {
	list: invokeProcedure(listRoutes),
	/** Who serves the task at the moment; fails with what keeps everybody from it. */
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
