/*
 * Merges the text tables of the screens into one, derives the key and placeholder types from it,
 * and splits it into one flat dictionary per language. The types come from the literal texts, so a
 * key added to a merged table is known to the compiler at once. If two tables held the same key,
 * the later spread would silently win.
 */
import type { Locale } from '../storedLocale'
import { audioNode } from './audioNode'
import { canvas } from './canvas'
import { canvasSwitcher } from './canvasSwitcher'
import { canvasToasts } from './canvasToasts'
import { common } from './common'
import { nodeBodies } from './nodeBodies'
import { nodeMessages } from './nodeMessages'
import { nodeToolbar } from './nodeToolbar'
import { nodeTypes } from './nodeTypes'
import type { PendingKey } from './pendingKeys'
import { plugins } from './plugins'
import { promptBar } from './promptBar'
import { promptInputs } from './promptInputs'
import { providers } from './providers'
import { publishNode } from './publishNode'
import { quickAdd } from './quickAdd'
import { settings } from './settings'
import { signIn } from './signIn'
import { sound } from './sound'
import { storage } from './storage'
import { toolbar } from './toolbar'

/**
 * Used with `satisfies`, which checks that each entry is a pair but keeps the exact keys and
 * literal texts that the types below read.
 */
type Texts = Record<string, readonly [chinese: string, english: string]>

// Each key stands in one file, beside the others of its screen.
const texts = {
	...common,
	...settings,
	...signIn,
	...storage,
	...providers,
	...sound,
	...plugins,
	...toolbar,
	...quickAdd,
	...canvasSwitcher,
	...canvas,
	...canvasToasts,
	...nodeTypes,
	...publishNode,
	...nodeToolbar,
	...promptBar,
	...nodeMessages,
	...audioNode,
	...nodeBodies,
	...promptInputs,
} satisfies Texts

/**
 * Pending keys are accepted although they may have no text yet; a lookup can therefore find
 * nothing, and callers need a fallback.
 */
export type TextKey = keyof typeof texts | PendingKey

/** Goes with the pending keys. */
export type UnwrittenKey = Exclude<PendingKey, keyof typeof texts>

/**
 * Takes the name in the first pair of braces, then repeats on the rest: "{selected} / {total}"
 * gives `selected | total`. A text without braces gives `never`. `PlaceholderOf` reads the Chinese
 * column only, which suffices as long as both languages use the same names.
 */
type NamesIn<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | NamesIn<Rest> : never

/** The names in braces that a text waits for: `count` in "{count} nodes". */
export type PlaceholderOf<Key> = Key extends keyof typeof texts ? NamesIn<(typeof texts)[Key][0]> : never

/**
 * Keyed by plain strings, so that a pending key can be looked up as well.
 */
type Dictionary = Readonly<Record<string, string>>

/**
 * Column 0 is Chinese and column 1 English, as in `Texts`.
 */
const inLanguage = (column: 0 | 1): Dictionary =>
	Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, text[column]]))

export const dictionaries: Record<Locale, Dictionary> = { 'zh-CN': inLanguage(0), 'en-US': inLanguage(1) }
