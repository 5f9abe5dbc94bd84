/*
 * Lets an agent finish its task, but only with a result that passes the checks. The tool hands the
 * input to `checkSubmission`, which reads its shape first and then compares it with the conditions
 * of acceptance. Problems go back to the agent as one text; only a result without any reaches
 * `onSubmit`.
 */
import { defineTool, fail, succeed } from '../agentTool'
import { type AcceptanceItem, ResultDoc, type TaskDoc } from './taskDoc'

export const submitResult = defineTool({
	name: 'submit_result',
	description:
		'Finishes a task with a structured result: the only way to declare a video task done. What you submit is checked against jobs/<id>/job.json, its shape and its conditions of acceptance. A rejection lists every problem to mend; nothing counts as delivered before it is accepted. Include each artifact\'s probe, from the probe tool, so that its duration and size can be checked. With status "failed", say in the notes what went wrong.',
	input: ResultDoc.shape,
	async run(input, { task }) {
		if (!task) return fail('there is no task to finish')
		const { result, problems } = checkSubmission(input, task.doc)
		if (!result) return fail(problems.join('; '))
		// Awaited, so that the agent hears of acceptance only after the task has taken the result.
		await task.onSubmit(result)
		return succeed({ accepted: true, status: result.status, artifacts: result.artifacts.length, jobId: task.doc.id })
	},
})

/** Checks the result against the task's conditions. `result` is `undefined` if there are problems. */
export function checkSubmission(
	input: unknown,
	{ acceptance }: Pick<TaskDoc, 'acceptance'>,
): { result?: ResultDoc; problems: string[] } {
	const read = ResultDoc.safeParse(input)
	if (!read.success) {
		const problems = read.error.issues.map(({ path, message }) => `${path.join('.') || 'result'}: ${message}`)
		return { problems }
	}
	const result = read.data
	// A failure needs no artifacts, so the conditions don't apply to it.
	if (result.status === 'failed') return { result, problems: [] }
	const problems = acceptance.flatMap((item) => (isMet(item, result) ? [] : [problemOf(item, result)]))
	if (result.artifacts.length === 0) problems.unshift("artifacts: a 'done' result needs at least one artifact")
	return problems.length > 0 ? { problems } : { result, problems }
}

const DURATION_TOLERANCE_MS = 200

/**
 * Conditions are checked one by one, so different artifacts may meet them.
 */
function isMet({ kind, value }: AcceptanceItem, { artifacts }: ResultDoc): boolean {
	if (kind === 'artifactExists') return artifacts.length > 0
	return artifacts.some(({ probe }) => {
		const fact = probe?.[kind]
		if (kind !== 'durationSec' || typeof fact !== 'number' || typeof value !== 'number')
			return fact !== undefined && fact === value
		// Rounding to whole milliseconds absorbs floating-point errors: 5.2 against 5 gives 200
		// and passes, 5.21 gives 210 and doesn't.
		return Math.round(Math.abs(fact - value) * 1000) <= DURATION_TOLERANCE_MS
	})
}

function problemOf({ kind, value, note }: AcceptanceItem, { artifacts }: ResultDoc): string {
	if (kind === 'artifactExists') return note ?? 'artifactExists: no artifact was submitted'
	const problem = note ?? `${kind}: no submitted artifact satisfies ${value ?? 'the condition'}`
	// Also true without artifacts, so the hint appears then too.
	const isUnknown = artifacts.every(({ probe }) => probe === undefined)
	return isUnknown ? `${problem} (include the artifact's probe so this can be checked)` : problem
}
