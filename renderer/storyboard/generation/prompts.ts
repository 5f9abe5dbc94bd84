import type { ShotRecord } from '#shared'
import { translateStored } from '../../core/locale'

/** What people can ask for at once. */
export const CANDIDATE_COUNTS = [1, 2, 4]

/** "@Lin" is a name to people and a riddle to models; the longest name is looked for first. */
export const stripMentions = (text: string, names: readonly string[]): string =>
	names
		.filter(Boolean)
		.sort((a, b) => b.length - a.length)
		.reduce((stripped, name) => stripped.replaceAll(`@${name}`, name), text)

export const imageLabel = (index: number): string =>
	index === 0 ? translateStored('storyboard.first') : translateStored('storyboard.imageIndex', { n: index + 1 })

const USUAL_SECONDS = 5

/** "1:30", "2.6s"; what says nothing is as long as most shots. */
export function parseDurationSec(runtime: string): number {
	const [, minutes, seconds] = /^(\d+):(\d{1,2})$/.exec(runtime) ?? []
	const total = minutes ? Number(minutes) * 60 + Number(seconds) : Math.round(Number(/\d+(\.\d+)?/.exec(runtime)?.[0]))
	return total > 0 ? total : USUAL_SECONDS
}

/** How long a shot's film is to be. */
export const secondsOf = ({ durationSec, runtime }: Pick<ShotRecord, 'durationSec' | 'runtime'>): number =>
	durationSec || parseDurationSec(runtime)
