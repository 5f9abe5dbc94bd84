/*
 * Compares the probed facts of a finished media file with what was expected of it, and counts
 * attempts per key. The rows that the comparison yields feed both the overall verdict and the
 * failure text. The attempt counts live in a map that the caller owns, so they last as long as
 * that map.
 */
import type { ProbeResult } from './ffprobe'

/** What a result is expected to be like. */
export interface OutputExpectations {
	durationSec?: number
	durationToleranceSec?: number
	width?: number
	height?: number
	hasAudio?: boolean
}

export interface CheckRow {
	name: 'duration' | 'width' | 'height' | 'hasAudio'
	expected: number | boolean
	actual: number | boolean
	pass: boolean
}

const DURATION_TOLERANCE_SEC = 0.2
const toMilliseconds = (seconds: number): number => Math.round(seconds * 1000) / 1000

/** One row for each expectation. */
export function buildOutputChecks(probe: ProbeResult, expected: OutputExpectations): CheckRow[] {
	const { durationSec, durationToleranceSec = DURATION_TOLERANCE_SEC } = expected
	const rows: CheckRow[] = []
	if (durationSec !== undefined) {
		const [asked, actual] = [durationSec, probe.durationSec].map(toMilliseconds) as [number, number]
		// The difference is rounded again, because 5.2 - 5 gives slightly more than 0.2 in
		// floating point and would fail at the default tolerance.
		const pass = toMilliseconds(Math.abs(asked - actual)) <= durationToleranceSec
		rows.push({ name: 'duration', expected: asked, actual, pass })
	}
	for (const name of ['width', 'height', 'hasAudio'] as const) {
		const asked = expected[name]
		// Only `undefined` means that nothing is expected; `hasAudio: false` demands a silent
		// file.
		if (asked !== undefined) rows.push({ name, expected: asked, actual: probe[name], pass: asked === probe[name] })
	}
	return rows
}

/**
 * No rows means that nothing was checked, which doesn't count as a pass, although `every` is true
 * for an empty list.
 */
export const allChecksPass = (rows: CheckRow[]): boolean => rows.length > 0 && rows.every(({ pass }) => pass)

export const checksFailureDetail = (rows: CheckRow[]): string =>
	rows
		.filter(({ pass }) => !pass)
		.map(({ name, expected, actual }) => `${name}: expected ${expected}, got ${actual}`)
		.join('; ')

/** Counts an attempt for this key. `exhausted` is true if there were more than `limit`. */
export function nextCheckAttempt(attempts: Map<string, number>, key: string, limit = 2) {
	const attempt = (attempts.get(key) ?? 0) + 1
	attempts.set(key, attempt)
	// With a limit of 2, the second attempt has 0 remaining but isn't exhausted; the third is.
	return { attempt, remaining: Math.max(0, limit - attempt), exhausted: attempt > limit }
}
