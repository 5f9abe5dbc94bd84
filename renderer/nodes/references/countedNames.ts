import { unique } from '../nodeFields'

/** Each name once, repeated ones as "Video ×2", because several nodes may have the same name. */
export const countedNames = (all: readonly string[]): string[] =>
	unique(all).map((name) => {
		const count = all.filter((other) => other === name).length
		return count > 1 ? `${name} ×${count}` : name
	})
