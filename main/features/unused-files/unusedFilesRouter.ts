/*
 * Offers the search for unused files and their removal to the pages. `find` only counts, and
 * `move` searches again by itself, so its number may differ from what was shown before. While it
 * runs, `progress` reports and `stop` ends it early.
 */
import * as z from 'zod'
import { wrapped } from '../../core/errors'
import { invokeProcedure, subscriptionProcedure, validatedProcedure } from '../../ipc/procedures'
import { hearPage } from './askPages'
import { findUnused, type UnusedFile } from './findUnused'
import { moveUnused, progress, stopMoving } from './moveUnused'

const sumOf = (files: UnusedFile[]) => ({
	count: files.length,
	bytes: files.reduce((sum, { bytes }) => sum + bytes, 0),
})

export const unusedFilesRouter = {
	find: invokeProcedure(() =>
		wrapped(async () => {
			// One search serves both sums, so `old` is always a part of `all`.
			const files = await findUnused()
			return { old: sumOf(files.filter(({ isRecent }) => !isRecent)), all: sumOf(files) }
		}),
	),
	move: validatedProcedure(z.object({ withRecent: z.boolean() }), (request) =>
		wrapped(async () => ({ moved: await moveUnused(request) })),
	),
	stop: invokeProcedure(stopMoving),
	progress: subscriptionProcedure(() => progress),
	hearPage,
}
