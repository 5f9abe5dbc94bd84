/** What somebody needs the browser of a profile for. */
export type Purpose =
	/** The hidden page; there is one. */
	| 'page'
	/** A window that people see. */
	| 'window'
	/** Its cookies, wherever they are at hand. */
	| 'cookies'
	/** The profile itself, with no browser of ours on it. */
	| 'alone'

export type Sight = 'hidden' | 'visible'

interface Turn {
	purpose: Purpose
	sight?: Sight
}

const SIGHTS: Partial<Record<Purpose, Sight>> = { page: 'hidden', window: 'visible' }

/** A profile is open once, hidden or not: who needs it otherwise waits. Who needs it alone comes next. */
export class Turns {
	private readonly running = new Set<Turn>()
	private readonly waiting: { purpose: Purpose; start(turn: Turn): void }[] = []

	get isFree(): boolean {
		return this.running.size === 0
	}

	/** Resolves when it is this one's turn; `sight` tells which browser it takes. */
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
		// Whoever is at work needs the cookies to come to an end.
		if (purpose === 'cookies') return true
		if (this.waiting.some((other) => other.purpose === 'alone')) return false
		return running.every((turn) => turn.sight === SIGHTS[purpose] && !(purpose === 'page' && turn.purpose === 'page'))
	}

	private sightForCookies(purpose: Purpose): Sight | undefined {
		if (purpose === 'alone') return undefined
		return [...this.running][0]?.sight ?? 'hidden'
	}
}
