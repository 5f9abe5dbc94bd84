/*
 * Lets pages ask for the result of `secretsStatus`.
 */
import { secretsStatus } from '../../core/secrets'
import { invokeProcedure } from '../procedures'

export const secretsRouter = {
	status: invokeProcedure(secretsStatus),
}
