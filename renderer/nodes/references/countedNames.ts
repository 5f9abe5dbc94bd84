import { unique } from '../nodeFields'

/** Each name once, repeated ones as "Video ×2". Nodes of a kind have the same name until the user renames them. */
export const countedNames = (all: readonly string[]): string[] =>
	unique(all).map((name) => {
		const count = all.filter((other) => other === name).length
		return count > 1 ? `${name} ×${count}` : name
	})
