import { frameKey } from './shots'

/**
 * The URLs of the pictures and films that were made or picked for each brief, the last chosen one first. The brief of a
 * picture is a text that says what it has to show. The brief of a film is the URL of its first frame.
 */
export type Briefs = Readonly<Record<string, string[] | undefined>>

/** The pictures and films of shots, by `frameKey`. `frames` has what a slot shows, `variants` its candidates. */
export interface ShotMedia {
	/** A URL is empty if the user has cleared the slot. */
	frames: Readonly<Record<string, string | undefined>>
	variants: Readonly<Record<string, string[] | undefined>>
	briefs: Briefs
}

const known = new WeakMap<Briefs, ReadonlyMap<string, readonly string[]>>()

/** All briefs that a picture or film was made or picked for. Uploads have none. */
export function briefsOf(url: string, briefs: Briefs): readonly string[] {
	const byUrl = known.get(briefs) ?? byWhatTheyHold(briefs)
	known.set(briefs, byUrl)
	return byUrl.get(url) ?? []
}

function byWhatTheyHold(briefs: Briefs): ReadonlyMap<string, readonly string[]> {
	const byUrl = new Map<string, string[]>()
	for (const [brief, urls = []] of Object.entries(briefs)) {
		for (const url of urls) {
			const held = byUrl.get(url)
			if (held) held.push(brief)
			else byUrl.set(url, [brief])
		}
	}
	return byUrl
}

export const hasBrief = (url: string, briefs: Briefs): boolean => briefsOf(url, briefs).length > 0

/**
 * The picture with which a shot's film can begin. The first frame that the shot shows is used if it was made for
 * `brief`, or if it has no brief because the user has added it. Else a candidate is used that was made for `brief`.
 */
export function fittingFrame(
	shotId: string,
	brief: string,
	{ frames, variants, briefs }: ShotMedia,
): string | undefined {
	const place = frameKey(shotId, 0)
	const shown = frames[place]
	if (shown && !hasBrief(shown, briefs)) return shown
	const fitting = briefs[brief] ?? []
	if (shown && fitting.includes(shown)) return shown
	return fitting.find((url) => variants[place]?.includes(url))
}

interface BatchOrder {
	shotId?: string
	/** `undefined` for an order that belongs to no batch. */
	batch?: string
	briefs: readonly string[]
	/** The URL of the first frame that the order replaces. */
	redrawn?: string
}

/**
 * For an order of a batch, the picture that its shot already has as a first frame. The frame that the order replaces
 * doesn't count. If there is such a picture, no new one has to be made. `main/features/jobs/jobsRouter.ts` explains the
 * fields of the order, with an example.
 */
export function frameByNow(
	{ shotId, batch, briefs: [brief], redrawn }: BatchOrder,
	media: ShotMedia,
): string | undefined {
	const frame = shotId && batch && brief ? fittingFrame(shotId, brief, media) : undefined
	return frame === redrawn ? undefined : frame
}
