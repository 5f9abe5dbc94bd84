import { BUILTIN_DARK, BUILTIN_LIGHT } from '#shared'
import type { LoadedTheme } from '../plugins/themes/loadPluginThemeFiles'
import type { ThemeFile } from '../plugins/themes/themeFile'

/** A theme with what it takes from those that it extends: the nearer one wins. */
export function resolveThemeExtends(
	{ id, theme }: LoadedTheme,
	others: ReadonlyMap<string, LoadedTheme>,
): { theme: ThemeFile; warnings: string[] } {
	const chain = [theme]
	const visited = new Set([id])
	const warnings: string[] = []
	for (let parentId = theme.extends; parentId; parentId = chain.at(-1)!.extends) {
		// The built-in looks lie under every theme.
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

/** The theme itself comes first. */
const mergeThemeChain = (chain: ThemeFile[]): ThemeFile => chain.reduceRight(mergeThemes)

const mergeThemes = (farther: ThemeFile, nearer: ThemeFile): ThemeFile => {
	const metrics = { ...farther.metrics, ...nearer.metrics }
	const vibrancy = nearer.vibrancy ?? farther.vibrancy
	return {
		appearance: nearer.appearance,
		colors: { ...farther.colors, ...nearer.colors },
		...(Object.keys(metrics).length > 0 && { metrics }),
		...(vibrancy && { vibrancy }),
		// A parent's name would stand twice in the list.
		...(nearer.label && { label: nearer.label }),
	}
}
