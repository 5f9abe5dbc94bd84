import { numberShots, type ParsedShot, TOLD_FIELDS } from '#shared'

export interface RenewedShots {
	/** The shots as a model made them. */
	parsed: ParsedShot[]
	/** The shots with the user's latest changes. */
	shown: ParsedShot[]
}

interface ShotsBefore extends RenewedShots {
	/** The numbers of the shots that the model was asked about. */
	known?: readonly number[]
	/** The highest number that a shot of the scene has ever had. */
	highest?: number
}

const same = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

/**
 * The shots of a scene that a model has read again. A shot keeps its number, and so its pictures and films, if the
 * model keeps it or describes it in the same words. If the model was asked about the scene's shots, those that the user
 * has added meanwhile stay too.
 */
export function renewShots(
	read: readonly ParsedShot[],
	{ parsed, shown, known = [], highest }: ShotsBefore,
): RenewedShots {
	const left = new Map(shown.map((shot) => [shot.number, shot]))
	const original = new Map(parsed.map((shot) => [shot.number, shot]))
	const take = (shot: ParsedShot | undefined) => {
		if (shot) left.delete(shot.number)
		return shot && { parsed: original.get(shot.number), shown: shot }
	}
	const kept = read.map((shot) => (known.includes(shot.number!) ? take(left.get(shot.number)) : undefined))
	const pairs = read.flatMap((shot, index) => {
		if (kept[index]) return kept[index]
		// The user has deleted this shot meanwhile, or the model has named it twice.
		if (known.includes(shot.number!)) return []
		const isMeant = ({ number, desc }: ParsedShot) => [desc, original.get(number)?.desc].includes(shot.desc)
		const again = take([...left.values()].find(isMeant))
		return again
			? retold(again, shot)
			: { parsed: { ...shot, number: undefined }, shown: { ...shot, number: undefined } }
	})
	const list = numberShots(
		pairs.map((pair) => pair.shown),
		highest,
	)
	const added = known.length > 0 ? [...left.values()].filter(({ number }) => !known.includes(number!)) : []
	return {
		parsed: pairs.flatMap((pair, index) => (pair.parsed ? { ...pair.parsed, number: list[index]!.number } : [])),
		shown: added.reduce((shots, shot) => insertAfter(shots, shot, shown), list),
	}
}

/** The shot with the dialogue and the other details that the scene has now. Details that the user has changed stay. */
function retold({ parsed, shown }: { parsed?: ParsedShot; shown: ParsedShot }, read: ParsedShot) {
	const news = TOLD_FIELDS.filter((field) => same(shown[field], parsed?.[field])).map((field) => [field, read[field]])
	return { parsed: { ...read, number: shown.number }, shown: { ...shown, ...Object.fromEntries(news) } as ParsedShot }
}

/** Inserts a shot into `shots`, after the last one that comes before it in the list `before`. */
function insertAfter(shots: ParsedShot[], shot: ParsedShot, before: readonly ParsedShot[]): ParsedShot[] {
	const earlier = before.slice(0, before.indexOf(shot)).map(({ number }) => number)
	return shots.toSpliced(shots.findLastIndex(({ number }) => earlier.includes(number)) + 1, 0, shot)
}
