import { BUILTIN_DARK, BUILTIN_LIGHT } from '#shared'
import type { LoadedTheme } from '../plugins/themes/loadPluginThemeFiles'
import type { ThemeFile } from '../plugins/themes/themeFile'

/** Adds to a theme what it inherits from the themes that it extends. The value of the nearest theme wins. */
export function resolveThemeExtends(
	{ id, theme }: LoadedTheme,
	others: ReadonlyMap<string, LoadedTheme>,
): { theme: ThemeFile; warnings: string[] } {
	const chain = [theme]
	const visited = new Set([id])
	const warnings: string[] = []
	for (let parentId = theme.extends; parentId; parentId = chain.at(-1)!.extends) {
		// Ends here, because every theme is based on a built-in one anyway.
		if (parentId === BUILTIN_LIGHT || parentId === BUILTIN_DARK) break
		const parent = others.get(parentId)
		if (!parent) {
			warnings.push(`"${id}" extends "${parentId}", which is not installed — own values only`)
			break
		}
		if (visited.has(parentId)) {
			warnings.push(`"${id}" extends cycle through "${parentId}" ignored`)
			break
		}
		visited.add(parentId)
		chain.push(parent.theme)
	}
	return { theme: mergeThemeChain(chain), warnings }
}

/** Merges a theme with those that it extends. `chain` begins with the theme itself. */
const mergeThemeChain = (chain: ThemeFile[]): ThemeFile => chain.reduceRight(mergeThemes)

const mergeThemes = (farther: ThemeFile, nearer: ThemeFile): ThemeFile => {
	const metrics = { ...farther.metrics, ...nearer.metrics }
	const vibrancy = nearer.vibrancy ?? farther.vibrancy
	return {
		appearance: nearer.appearance,
		colors: { ...farther.colors, ...nearer.colors },
		...(Object.keys(metrics).length > 0 && { metrics }),
		...(vibrancy && { vibrancy }),
		// The label isn't inherited, because the list would show it twice.
		...(nearer.label && { label: nearer.label }),
	}
}
