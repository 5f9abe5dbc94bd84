/*
 * Lets an agent say what a result must be like, and compares the finished file with that. The file
 * is probed, and the findings become rows that are judged together. Without expectations the
 * answer is empty, which differs from passed checks.
 */
import * as z from 'zod'
import { type CheckRow, errorText } from '#shared'
import { probeFile } from '../../../media/ffprobe'
import {
	allChecksPass,
	buildOutputChecks,
	checksFailureDetail,
	type OutputExpectations,
} from '../../../media/outputChecks'
import { flag, number, withoutNulls } from '../schemas'

const Expectations = z
	.object({
		durationSec: number(),
		durationToleranceSec: number('0.2 unless you say so.'),
		width: number(),
		height: number(),
		hasAudio: flag(),
	})
	.partial()

/**
 * Members that are `null` are dropped before validation, and a `null` in place of the whole object
 * becomes `{}`, so both count as nothing expected.
 */
export const expectField = z
	.preprocess((given) => withoutNulls(Object(given)), Expectations)
	.describe('What the result must be like; it is then checked, and the answer says what differs.')
	.optional()

export interface Verification {
	checksOk?: boolean
	checkDetail?: string
	rows?: CheckRow[]
}

/** Compares the result with what the agent expects, if it says so. A difference doesn't make the tool fail. */
export async function verifyOutput(
	path: string,
	expected: OutputExpectations = {},
	signal?: AbortSignal,
): Promise<Verification> {
	if (Object.keys(expected).length === 0) return {}
	try {
		const rows = buildOutputChecks(await probeFile(path, signal), expected)
		if (rows.length === 0) return {}
		const shown = rows.map((row) => ({ ...row, expected: String(row.expected), actual: String(row.actual) }))
		return { checksOk: allChecksPass(rows), checkDetail: checksFailureDetail(rows), rows: shown }
	} catch (error) {
		// A cancelled call has to end as cancelled. Without this line it would look like a result
		// that failed its checks.
		signal?.throwIfAborted()
		// A file that can't be probed counts as a failed check, so there has to be a row that
		// hasn't passed. The reason is in `checkDetail`.
		const rows = [{ name: 'duration', expected: '0', actual: '0', pass: false }]
		return { checksOk: false, checkDetail: `could not verify the output: ${errorText(error)}`, rows }
	}
}
