/*
 * Joins the dictionaries of the separate screens into one flat table, `texts`, and derives from it
 * the type of its keys. The table is built by spreading, so if two dictionaries held the same key,
 * the later spread would silently win; this is why keys carry a prefix for their screen or
 * subject. A new dictionary needs both an import and a spread here, or its keys don't exist for
 * the rest of the app. The texts for reasons go by reason name instead of text key and are only
 * passed on.
 */
import { agent } from './agent'
import { agentChat } from './agentChat'
import { aiGenerator } from './aiGenerator'
import { assetLibrary } from './assetLibrary'
import { audioNode } from './audioNode'
import { batchDialog } from './batchDialog'
import { canvas } from './canvas'
import { canvasSwitcher } from './canvasSwitcher'
import { canvasToasts } from './canvasToasts'
import { cloudRoom } from './cloudRoom'
import { cloudStorage } from './cloudStorage'
import { commandPalette } from './commandPalette'
import { common } from './common'
import { connections } from './connections'
import { edgeInspector } from './edgeInspector'
import { exportImport } from './exportImport'
import { filmTerms } from './filmTerms'
import { groupToolbar } from './groupToolbar'
import { layers } from './layers'
import { macros } from './macros'
import { nodeBodies } from './nodeBodies'
import { nodeMessages } from './nodeMessages'
import { nodeToolbar } from './nodeToolbar'
import { nodeTypes } from './nodeTypes'
import { playground } from './playground'
import { plugins } from './plugins'
import { projectAssets } from './projectAssets'
import { promptBar } from './promptBar'
import { promptInputs } from './promptInputs'
import { providers } from './providers'
import { publishNode } from './publishNode'
import { quickAdd } from './quickAdd'
import { records } from './records'
import { scriptNode } from './scriptNode'
import { settings } from './settings'
import { shortcuts } from './shortcuts'
import { shotDetail } from './shotDetail'
import { shotGenerator } from './shotGenerator'
import { signIn } from './signIn'
import { sound } from './sound'
import { storage } from './storage'
import { storyboard } from './storyboard'
import { toolbar } from './toolbar'
import { trace } from './trace'

export { GAPS_WITH_IDS, reasonTexts } from './reasons'

/**
 * Used with `satisfies`, this rejects an entry that lacks a language or has a third one, yet
 * leaves the exact type of `texts` as it is. The tuple is readonly because `as const` in the
 * dictionaries makes readonly pairs, which a mutable tuple type would not accept.
 */
type Texts = Record<string, readonly [chinese: string, english: string]>

// Each key stands in one file, beside the others of its screen.
export const texts = {
	...common,
	...settings,
	...signIn,
	...storage,
	...providers,
	...sound,
	...plugins,
	...playground,
	...toolbar,
	...quickAdd,
	...canvasSwitcher,
	...canvas,
	...canvasToasts,
	...connections,
	...nodeTypes,
	...publishNode,
	...nodeToolbar,
	...groupToolbar,
	...promptBar,
	...nodeMessages,
	...audioNode,
	...nodeBodies,
	...promptInputs,
	...layers,
	...edgeInspector,
	...shortcuts,
	...exportImport,
	...cloudRoom,
	...aiGenerator,
	...commandPalette,
	...macros,
	...assetLibrary,
	...cloudStorage,
	...records,
	...trace,
	...agent,
	...agentChat,
	...storyboard,
	...filmTerms,
	...batchDialog,
	...scriptNode,
	...shotDetail,
	...shotGenerator,
	...projectAssets,
} satisfies Texts

/**
 * The union of the exact keys, so a misspelt or removed key fails to compile where this type is
 * asked for. It depends on `satisfies`: had `texts` been annotated as `Texts`, this would be plain
 * `string`.
 */
export type TextKey = keyof typeof texts
