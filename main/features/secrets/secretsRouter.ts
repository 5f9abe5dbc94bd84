/*
 * Lets pages ask for the state that `secretsStatus` reports.
 */
import { secretsStatus } from '../../core/secrets'
import { invokeProcedure } from '../../ipc/procedures'

export const secretsRouter = {
	status: invokeProcedure(secretsStatus),
}
