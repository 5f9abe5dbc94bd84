import { unique } from '../nodeFields'

/** Each name once, such as "Video ×2": until people name them, all nodes of a kind are called the same. */
export const countedNames = (all: readonly string[]): string[] =>
	unique(all).map((name) => {
		const count = all.filter((other) => other === name).length
		return count > 1 ? `${name} ×${count}` : name
	})
