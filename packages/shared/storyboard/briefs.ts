import { frameKey } from './shots'

/** What was made or picked for each brief, the one that was chosen last first. A film's brief is its first frame. */
export type Briefs = Readonly<Record<string, string[] | undefined>>

/** What stands in the places of shots, by frame key, with the candidates of each place. */
export interface ShotMedia {
	/** Empty once cleared. */
	frames: Readonly<Record<string, string | undefined>>
	variants: Readonly<Record<string, string[] | undefined>>
	briefs: Briefs
}

const known = new WeakMap<Briefs, ReadonlyMap<string, readonly string[]>>()

/** All that a picture or a film was made or picked for: nothing for uploads and for pictures of the canvas. */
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
 * The picture that a shot's film can begin with: the one in its place, where that was brought along or made for the brief,
 * else a candidate that was made for it.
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
	/** Nothing for what people have ordered by itself. */
	batch?: string
	briefs: readonly string[]
	/** The first frame that is drawn anew. */
	redrawn?: string
}

/**
 * With what the shot of a batch's order can begin by now, but for the frame that is drawn anew. Where the order is a picture
 * that is still to come, people have put it there: a batch draws none where one fits.
 */
export function frameByNow(
	{ shotId, batch, briefs: [brief], redrawn }: BatchOrder,
	media: ShotMedia,
): string | undefined {
	const frame = shotId && batch && brief ? fittingFrame(shotId, brief, media) : undefined
	return frame === redrawn ? undefined : frame
}
