/*
 * Checks how agent events become spans and how the store limits what it keeps. The first tests
 * feed events to a recorder and read the spans back from the shared `spanStore`, which is why it
 * is cleared before each test. Settled jobs don't come through the recorder but through the
 * listener that `followJobsInTraces` registers on `jobEngine`. The last test works on a
 * `SpanStore` of its own, so that it can fill it to the exact limit.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AgentEvent, JobRecord, TraceSpan } from '#shared'
import { jobEngine } from '../jobs/jobEngine'
import { AgentTraceRecorder, followJobsInTraces } from './agentTraceRecorder'
import { SpanStore, spanStore, TRACE_MAX_SIZE, TRACE_MAX_SPANS } from './spanStore'

/**
 * Set as soon as `followJobsInTraces` subscribes below, so the spy has to be in place before that
 * call. Tests then settle jobs by hand, with just the fields they need.
 */
let settle: (job: Partial<JobRecord>) => void
vi.spyOn(jobEngine, 'onSettled').mockImplementation((listener) => {
	settle = (job) => listener(job as JobRecord)
	return () => {}
})
followJobsInTraces()

const call = (id: string, status: 'pending' | 'done' | 'failed'): AgentEvent => ({
	type: 'tool_call',
	title: 'read_canvas',
	id,
	status,
})
const thinking: AgentEvent = { type: 'status', status: 'thinking', model: 'large' }

function record(...events: AgentEvent[]) {
	const recorder = new AgentTraceRecorder({ canvasId: 'c', sessionId: 's' })
	for (const event of events) recorder.take(event)
	// Read anew at each call, so spans that change after the recording, such as those of settled
	// jobs, are seen as they are now.
	const spans = () => spanStore.spansOf(recorder.traceId).spans
	return {
		recorder,
		spans,
		outcomes: () => spans().map(({ name, status, attributes }) => [name, status, attributes.error]),
	}
}

beforeEach(() => spanStore.clear())

test('a turn holds its words, calls and generations, and what these cost', () => {
	// Only four spans may come of this. `early` comes before the turn has begun, the second
	// `thinking` doesn't open another turn, the repeated `pending` of call 1 doesn't open another
	// span, and `unknown` was never started.
	const { recorder, spans } = record(
		call('early', 'pending'),
		thinking,
		thinking,
		{ type: 'message_delta', text: 'Hel' },
		{ type: 'message_delta', text: 'lo' },
		call('1', 'pending'),
		call('1', 'pending'),
		{ type: 'system_notice', text: 'Careful', tone: 'warning' },
		call('1', 'done'),
		call('unknown', 'done'),
	)
	recorder.noteJob({ jobId: 'j', type: 'image_gen', nodeId: 'n' })
	recorder.take({ type: 'turn_end' })
	recorder.noteJob({ jobId: 'late', type: 'image_gen' })
	const [turn, tool, job, late] = spans()
	expect(spans()).toHaveLength(4)
	expect(turn).toMatchObject({
		name: 'agent.turn',
		parentId: null,
		status: 'ok',
		attributes: { assistantText: 'Hello', 'gen_ai.request.model': 'large', 'trace.canvasId': 'c' },
		events: [{ name: 'system_notice', attributes: { text: 'Careful', tone: 'warning' } }],
	})
	expect(tool).toMatchObject({ name: 'tool.read_canvas', parentId: turn!.id, status: 'ok' })
	expect(job).toMatchObject({ id: 'j', name: 'job.image_gen', parentId: turn!.id, endTime: null })
	// The user has agreed to this job after the agent's turn had ended.
	expect(late).toMatchObject({ id: 'late', parentId: turn!.id, endTime: null })

	settle({ id: 'late', status: 'completed' })
	// A cost of 0 has to be kept as a value, not dropped as if it were missing.
	settle({ id: 'j', status: 'completed', modelId: 'painter', costUsd: 0, result: { assetUrl: 'vellora-asset://a' } })
	expect(spans()[2]).toMatchObject({
		status: 'ok',
		attributes: { status: 'completed', modelId: 'painter', costUsd: 0, assetUrl: 'vellora-asset://a' },
	})
})

test.each<[AgentEvent, unknown[]]>([
	[{ type: 'error', message: 'No more tokens' }, ['error', 'No more tokens']],
	[{ type: 'session_ended' }, ['error', 'session ended']],
	[{ type: 'turn_end' }, ['ok', undefined]],
])('%j ends the turn, and its calls with it', (end, outcome) => {
	// Another `turn_end` follows each ending, so the first outcome has to last: after the error
	// the turn still says "No more tokens".
	const { outcomes } = record(thinking, call('1', 'pending'), end, { type: 'turn_end' })
	expect(outcomes()).toEqual([
		['agent.turn', ...outcome],
		['tool.read_canvas', 'error', 'turn ended before tool completed'],
	])
})

test('old traces make room for new ones, never those in which something still runs', () => {
	const store = new SpanStore()
	const start = (traceId: string) => store.start({ traceId, parentId: null, name: 'a', attributes: {} })
	const add = (count: number, traceId: string) => Array.from({ length: count }, () => start(traceId))
	const end = (spans: TraceSpan[]) => {
		for (const span of spans) store.end(span)
	}
	// A trace that was removed is answered with a `reason`, one that is still there without.
	const kept = () => ['running', 'first', 'second'].filter((traceId) => !store.spansOf(traceId).reason)

	const [first, second] = [add(2, 'first'), add(2, 'second')]
	// The second trace ends before the first, so that the order of ending can be told from that of
	// starting.
	end(second)
	end(first)
	// With the 2 + 2 ended spans this makes exactly `TRACE_MAX_SPANS`, which still fits.
	const running = add(TRACE_MAX_SPANS - 4, 'running')
	expect(kept()).toEqual(['running', 'first', 'second'])
	// One span too many: `second` goes, because it ended first.
	start('running')
	expect(kept()).toEqual(['running', 'first'])
	// The size of the record counts from the next time it is written.
	running[0]!.attributes.assistantText = 'x'.repeat(TRACE_MAX_SIZE)
	expect(kept()).toEqual(['running', 'first'])
	// Ending the span writes it again. Now its size counts and `first` has to go, but `running`
	// stays although it is too large by itself.
	store.end(running[0]!)
	expect(kept()).toEqual(['running'])
	// The `TRACE_MAX_SPANS - 4` spans from before and the one added later.
	expect(store.spansOf('running').spans.length).toBe(TRACE_MAX_SPANS - 3)
	expect(store.spansOf('first')).toEqual({ spans: [], reason: 'not-found' })
})
