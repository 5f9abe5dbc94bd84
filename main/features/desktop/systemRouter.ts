/*
 * Answers questions about the computer and the app, passes on `damagedFiles` as a subscription,
 * and opens web addresses outside the app. The handlers share no state, and only `openExternal`
 * takes input.
 */
import { cpus, freemem, release, totalmem } from 'node:os'
import * as z from 'zod'
import { appDir } from '../../core/appDir'
import { appVersion } from '../../core/appVersion'
import { damagedFiles } from '../../core/damagedFiles'
import { openExternal } from '../../core/desktop'
import { IpcError, wrapped } from '../../core/errors'
import { EXTERNAL_URL_REFUSED, isOpenableExternalUrl } from '../../core/externalUrl'
import { userDataDir } from '../../core/paths'
import { invokeProcedure, subscriptionProcedure, validatedProcedure } from '../../ipc/procedures'

export const systemRouter = {
	getInfo: invokeProcedure(() => ({
		platform: process.platform,
		arch: process.arch,
		version: release(),
		cpus: cpus().length,
		memory: { total: totalmem(), free: freemem() },
	})),
	getAppInfo: invokeProcedure(() => ({ name: 'Vellora', version: appVersion, path: appDir, dataFolder: userDataDir })),
	damagedFiles: subscriptionProcedure(() => damagedFiles),
	openExternal: validatedProcedure(z.object({ url: z.url() }), ({ url }) =>
		wrapped(async () => {
			// The schema accepts an address of any scheme as long as it parses as a URL, so this
			// check must come before the call that opens it.
			if (!isOpenableExternalUrl(url)) throw new IpcError('INTERNAL', EXTERNAL_URL_REFUSED)
			await openExternal(url)
			return { success: true }
		}),
	),
}
