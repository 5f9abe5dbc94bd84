/** What a caller needs the browser of a profile for. */
export type Purpose =
	/** The browser's hidden page. Only one caller at a time can use it. */
	| 'page'
	/** A window that the user sees. */
	| 'window'
	/** The cookies. The browser may be hidden or visible for that. */
	| 'cookies'
	/** The profile itself, to delete it or to open a sign-in window. No other turn runs at the same time. */
	| 'alone'

export type Sight = 'hidden' | 'visible'

interface Turn {
	purpose: Purpose
	sight?: Sight
}

const SIGHTS: Partial<Record<Purpose, Sight>> = { page: 'hidden', window: 'visible' }

/**
 * Lets callers use a profile's browser in turn. The browser is either hidden or visible, so a caller that needs it the
 * other way waits. A waiting `alone` turn comes before `page` and `window` turns.
 */
export class Turns {
	private readonly running = new Set<Turn>()
	private readonly waiting: { purpose: Purpose; start(turn: Turn): void }[] = []

	get isFree(): boolean {
		return this.running.size === 0
	}

	/** Resolves when the caller may begin. `sight` says whether the browser has to be hidden or visible. */
	async take(purpose: Purpose): Promise<{ sight?: Sight; end(): void }> {
		const turn = await new Promise<Turn>((start) => {
			this.waiting.push({ purpose, start })
			this.startNext()
		})
		return {
			sight: turn.sight,
			end: () => {
				if (this.running.delete(turn)) this.startNext()
			},
		}
	}

	private startNext(): void {
		const inOrder = this.waiting.toSorted((a, b) => Number(b.purpose === 'alone') - Number(a.purpose === 'alone'))
		for (const next of inOrder) {
			if (!this.fits(next.purpose)) continue
			this.waiting.splice(this.waiting.indexOf(next), 1)
			const turn = { purpose: next.purpose, sight: SIGHTS[next.purpose] ?? this.sightForCookies(next.purpose) }
			this.running.add(turn)
			next.start(turn)
		}
	}

	private fits(purpose: Purpose): boolean {
		const running = [...this.running]
		if (purpose === 'alone' || running.length === 0) return running.length === 0
		if (running.some((turn) => turn.purpose === 'alone')) return false
		// A `cookies` turn starts even if an `alone` turn waits, because running turns may need the cookies to finish.
		if (purpose === 'cookies') return true
		if (this.waiting.some((other) => other.purpose === 'alone')) return false
		return running.every((turn) => turn.sight === SIGHTS[purpose] && !(purpose === 'page' && turn.purpose === 'page'))
	}

	private sightForCookies(purpose: Purpose): Sight | undefined {
		if (purpose === 'alone') return undefined
		return [...this.running][0]?.sight ?? 'hidden'
	}
}
