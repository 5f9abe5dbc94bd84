import {
	AudioLines,
	Blocks,
	BookmarkPlus,
	Bot,
	Box,
	Clapperboard,
	Cloud,
	FileUp,
	Hand,
	History,
	Image,
	Images,
	Keyboard,
	Layers,
	LayoutGrid,
	LibraryBig,
	type LucideIcon,
	Map as MapIcon,
	Maximize,
	MousePointer2,
	Music,
	Puzzle,
	ReceiptText,
	Scissors,
	Send,
	Settings,
	Share2,
	Sparkles,
	Type,
	Video,
	Workflow,
	ZoomIn,
} from 'lucide-react'
import { type CanvasNode, nodeContains, nodeDisplayName } from '#shared'
import { nodeIcon } from '../../canvas/nodes/nodeIcon'
import { typeLabel } from '../../canvas/registry/typeNames'
import type { PaletteKind } from '../../canvas/schemas/paletteNodeTypes'
import type { Document } from '../../canvas/store'
import { hiddenNodeIds } from '../../canvas/view/culling'
import { addNodeAtCentre } from '../../canvas/workspace/actions/addNodes'
import { focusNodeAndSay } from '../../canvas/workspace/actions/moveView'
import { COMMANDS, type CommandName } from '../../canvas/workspace/commands'
import type { PluginCommand } from '../../contributions/registries/pluginUiRegistry'
import { runPluginAction } from '../../contributions/runPluginAction'
import type { useLocale } from '../../core/locale'

export interface PaletteEntry {
	id: string
	Icon: LucideIcon
	title: string
	category: string
	subtitle: string
	/** The command whose shortcut is shown in the row. */
	command?: CommandName
	/** The node that the entry leads to. */
	node?: CanvasNode
	run(): void
}

const CREATE = [
	['text', 'text', Type],
	['image', 'image', Image],
	['video', 'video', Video],
	['audio', 'audio', AudioLines],
	['music', 'music', Music],
	['model3d', 'model3d', Box],
	['ngrid_image', 'ngrid', LayoutGrid],
	['video_composite', 'composite', Scissors],
	['publish', 'publish', Send],
	['script', 'script', Clapperboard],
	['asset_library', 'assets', LibraryBig],
	['upload', 'upload', FileUp],
	['history', 'history', History],
] as const satisfies [PaletteKind, text: string, LucideIcon][]

const LAYOUT = [
	['AUTO_LAYOUT', 'auto', Workflow],
	['SET_MODE_SELECT', 'select', MousePointer2],
	['PAN_MODE', 'pan', Hand],
	['FIT_VIEW', 'fit', Maximize],
	['RESET_ZOOM', 'reset', ZoomIn],
	['TOGGLE_MINIMAP', 'minimap', MapIcon],
] as const satisfies [CommandName, text: string, LucideIcon][]

const SETTINGS = [
	['OPEN_MACROS', 'macro', Blocks],
	['SAVE_MACRO', 'saveMacro', BookmarkPlus],
	['TOGGLE_LIBRARY', 'assets', Images],
	['OPEN_SETTINGS', 'system', Settings],
	['OPEN_SHORTCUTS', 'shortcuts', Keyboard],
	['TOGGLE_PLUGINS', 'plugins', Puzzle],
	['TOGGLE_LAYERS', 'layers', Layers],
	['OPEN_EXPORT', 'export', Share2],
	['OPEN_CLOUD_ROOM', 'cloud', Cloud],
	['TOGGLE_AGENT', 'agent', Bot],
	['OPEN_RECORDS', 'records', ReceiptText],
] as const satisfies [CommandName, text: string, LucideIcon][]

type Locale = Pick<ReturnType<typeof useLocale>, 't' | 'locale'>

/** The app's commands, in the order in which the palette shows them. */
export function commandEntries({ t }: Locale): PaletteEntry[] {
	const ofCommand = (command: CommandName) => ({ id: command, command, run: COMMANDS[command].run })
	const [text, ...others] = CREATE.map(([kind, text, Icon]) => ({
		id: `create-${kind}`,
		Icon,
		title: t(`commandPalette.create.${text}.title`),
		category: t('commandPalette.cat.create'),
		subtitle: t(`commandPalette.create.${text}.subtitle`),
		run: () => addNodeAtCentre(kind),
	}))
	return [
		text!,
		// Comes before the other commands that contain "generate", because a user who types that probably means this one.
		{
			...ofCommand('OPEN_GENERATOR'),
			Icon: Sparkles,
			title: t('aiGenerator.title'),
			category: t('commandPalette.cat.create'),
			subtitle: t('commandPalette.create.generator.subtitle'),
		},
		...others,
		...LAYOUT.map(([command, text, Icon]) => ({
			...ofCommand(command),
			Icon,
			title: t(`commandPalette.layout.${text}.title`),
			category: t('commandPalette.cat.layout'),
			subtitle: t(`commandPalette.layout.${text}.subtitle`),
		})),
		...SETTINGS.map(([command, text, Icon]) => ({
			...ofCommand(command),
			Icon,
			title: t(`commandPalette.settings.${text}.title`),
			category: t('commandPalette.cat.settings'),
			subtitle: t(`commandPalette.settings.${text}.subtitle`),
		})),
	]
}

/** The commands of plugins. The palette shows them last. */
export const pluginEntries = (commands: readonly PluginCommand[], { t }: Locale): PaletteEntry[] =>
	commands.map(({ id, title, subtitle, action }) => ({
		id: `plugin-${id}`,
		Icon: Puzzle,
		title: String(title),
		category: t('commandPalette.cat.plugins'),
		subtitle: String(subtitle ?? ''),
		run: () => void runPluginAction(action),
	}))

/** All nodes except those in `hiddenNodeIds`, which the search of the canvas leaves out too. */
export function nodeEntries(
	{ nodes, layers }: Pick<Document, 'nodes' | 'layers'>,
	{ t, locale }: Locale,
): PaletteEntry[] {
	const hidden = hiddenNodeIds(nodes, layers)
	const category = t('commandPalette.cat.nodes')
	const unnamed = t('commandPalette.node.unnamed')
	// Each type is translated only once, because a board may have thousands of nodes but has few types.
	const types = new Map<string, string>()
	const typeText = (type: string) => {
		const text = types.get(type) ?? t('commandPalette.node.subtitle', { type: typeLabel(type, locale) })
		types.set(type, text)
		return text
	}
	return nodes.flatMap((node) =>
		hidden.has(node.id)
			? []
			: {
					id: node.id,
					Icon: nodeIcon(node),
					title: nodeDisplayName(node) || unnamed,
					category,
					subtitle: node.description || typeText(node.type),
					node,
					run: () => focusNodeAndSay(node),
				},
	)
}

/** Searches the texts in the rows. Nodes are also found by their type and prompt, as in the search of the canvas. */
export function findEntries(entries: readonly PaletteEntry[], query: string): readonly PaletteEntry[] {
	const wanted = query.trim().toLowerCase()
	if (!wanted) return entries
	return entries.filter(
		({ title, category, subtitle, node }) =>
			[title, category, subtitle].some((text) => text.toLowerCase().includes(wanted)) ||
			(node !== undefined && nodeContains(node, wanted)),
	)
}
