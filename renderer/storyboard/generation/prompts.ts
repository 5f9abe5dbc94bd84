import type { ShotRecord } from '#shared'
import { translateStored } from '../../core/locale'

/** How many pictures the user can order at once. */
export const CANDIDATE_COUNTS = [1, 2, 4]

/** Removes the "@" before names, because models don't know what it means. */
export const stripMentions = (text: string, names: readonly string[]): string =>
	names
		.filter(Boolean)
		.sort((a, b) => b.length - a.length)
		.reduce((stripped, name) => stripped.replaceAll(`@${name}`, name), text)

export const imageLabel = (index: number): string =>
	index === 0 ? translateStored('storyboard.first') : translateStored('storyboard.imageIndex', { n: index + 1 })

const USUAL_SECONDS = 5

/** Reads a length such as "1:30" or "2.6s". If there is none, the answer is 5 seconds. */
export function parseDurationSec(runtime: string): number {
	const [, minutes, seconds] = /^(\d+):(\d{1,2})$/.exec(runtime) ?? []
	const total = minutes ? Number(minutes) * 60 + Number(seconds) : Math.round(Number(/\d+(\.\d+)?/.exec(runtime)?.[0]))
	return total > 0 ? total : USUAL_SECONDS
}

/** How long a shot's film is to be. */
export const secondsOf = ({ durationSec, runtime }: Pick<ShotRecord, 'durationSec' | 'runtime'>): number =>
	durationSec || parseDurationSec(runtime)
