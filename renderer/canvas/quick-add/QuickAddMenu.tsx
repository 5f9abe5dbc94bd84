/*
 * Draws the menu that opens at a point on the board, and reports what was chosen through
 * callbacks. Its entries come from two fixed tables, from the actions offered for the selection,
 * and from plugins, whose items are filtered by the types of the selected nodes. The menu's height
 * is estimated from these parts before it is drawn, so that it can be placed inside the window.
 * New nodes and plugin actions get the canvas position, while the screen position only places the
 * menu.
 */
import {
	AudioLines,
	Blocks,
	Box,
	Clapperboard,
	Frame,
	Group,
	Image,
	Images,
	LayoutGrid,
	type LucideIcon,
	Music,
	Scissors,
	Send,
	Type,
	Ungroup,
	UploadCloud,
	Video,
} from 'lucide-react'
import { lazy, Suspense } from 'react'
import { type PluginMenuItem, usePluginUi } from '../../contributions/registries/pluginUiRegistry'
import { runPluginAction } from '../../contributions/runPluginAction'
import { type TextKey, useLocale } from '../../core/locale'
import { ContextMenu, MenuItem, MenuLabel, MenuSeparator } from '../../ui'
import { iconByName } from '../nodes/nodeIcon'
import type { PaletteKind } from '../schemas/paletteNodeTypes'
import { nodeById } from '../store'
import type { QuickAddMenuProps } from '../view/callbacks'
import { useKeyOf } from '../workspace/commandKeys'
import type { CommandName } from '../workspace/commands'

/**
 * These sizes are estimates for placing the menu, not measurements, so they need to follow changes
 * to its entries. The width is that of the class `w-60` at the usual font size of 16px.
 */
const WIDTH_PX = 240
const HEIGHT_PX = 470
const SELECTION_HEIGHT_PX = 160
const PLUGIN_HEADING_PX = 40
const PLUGIN_ITEM_PX = 36
const EDGE_PX = 12

type Entry = [kind: PaletteKind, label: TextKey, icon: LucideIcon]

/**
 * The menu shows the entries in this order. The kind is also the React key, so it may occur only
 * once in a list.
 */
export const NODE_ENTRIES: Entry[] = [
	['text', 'quickAdd.text', Type],
	['image', 'quickAdd.image', Image],
	['video', 'quickAdd.video', Video],
	['model3d', 'quickAdd.model3d', Box],
	['ngrid_image', 'quickAdd.ngrid', LayoutGrid],
	['video_composite', 'quickAdd.composite', Scissors],
	['publish', 'quickAdd.publish', Send],
	['audio', 'quickAdd.audio', AudioLines],
	['music', 'quickAdd.music', Music],
	['script', 'quickAdd.script', Clapperboard],
	['group', 'quickAdd.group', Group],
]
const ASSETS: Entry[] = [
	['asset_library', 'quickAdd.assetLibrary', Images],
	['upload', 'quickAdd.upload', UploadCloud],
]

/** A menu that adds nodes, and puts the selected nodes into containers. */
export function QuickAddMenu(props: QuickAddMenuProps) {
	const { t } = useLocale()
	const { canvasX, canvasY, onSelect, onClose } = props
	const hasSelection = props.selectedNodeIds.length > 0
	const pluginItems = usePluginItems(props.selectedNodeIds)
	const pluginHeight = pluginItems.length > 0 ? PLUGIN_HEADING_PX + pluginItems.length * PLUGIN_ITEM_PX : 0
	// With a selection and two plugin items this is 470 + 160 + 40 + 2 × 36 = 742. In a window
	// 900px high, a menu opened at y 600 then moves up to 900 - 742 - 12 = 146.
	const height = HEIGHT_PX + (hasSelection ? SELECTION_HEIGHT_PX : 0) + pluginHeight
	const at = {
		x: within(props.screenX, innerWidth - WIDTH_PX),
		y: within(props.screenY, innerHeight - height),
	}
	// The canvas position stays that of the opening point, even if the menu was shifted to fit the
	// window.
	const entries = (list: Entry[]) =>
		list.map(([kind, label, Icon]) => (
			<MenuItem key={kind} icon={<Icon />} onSelect={() => onSelect(kind, canvasX, canvasY)}>
				{t(label)}
			</MenuItem>
		))
	return (
		<ContextMenu label={t('quickAdd.section.addNode')} at={at} onClose={onClose} className="w-60">
			<SelectionEntries {...props} />
			<MenuLabel>{t('quickAdd.section.addNode')}</MenuLabel>
			{entries(NODE_ENTRIES)}
			<MenuSeparator />
			<MenuLabel>{t('quickAdd.section.addResource')}</MenuLabel>
			{entries(ASSETS)}
			<PluginEntries {...props} items={pluginItems} />
		</ContextMenu>
	)
}

/** Some items are there only while a node of a certain type is selected. */
function usePluginItems(selectedNodeIds: string[]): PluginMenuItem[] {
	// An id without a node gives `undefined`, which matches no type name.
	const selectedTypes = selectedNodeIds.map((id) => nodeById(id)?.type)
	// `nodeTypes` may be one type or a list. An item without it is always there, and one with an
	// empty list never is.
	return usePluginUi()
		.listContextMenuItems()
		.filter(({ nodeTypes }) => !nodeTypes || [nodeTypes].flat().some((type) => selectedTypes.includes(type)))
}

interface PluginEntriesProps extends QuickAddMenuProps {
	items: PluginMenuItem[]
}

/**
 * Without items, the separator and heading are left out too.
 */
function PluginEntries({ items, canvasX, canvasY, selectedNodeIds, onClose }: PluginEntriesProps) {
	const { t } = useLocale()
	if (items.length === 0) return null
	return (
		<>
			<MenuSeparator />
			<MenuLabel>{t('quickAdd.section.addPlugin')}</MenuLabel>
			{items.map(({ id, label, icon, action }) => {
				// The menu closes at once and doesn't wait for the action to finish.
				const run = () => {
					void runPluginAction(() => action(selectedNodeIds, canvasX, canvasY))
					onClose()
				}
				return (
					<MenuItem key={id} icon={<PluginItemIcon name={icon} />} onSelect={run}>
						{String(label)}
					</MenuItem>
				)
			})}
		</>
	)
}

/**
 * The lower bound wins if the menu doesn't fit: with an `end` of -42, the result is 12 and not
 * -54, so the top of the menu stays in view.
 */
const within = (position: number, end: number): number => Math.max(EDGE_PX, Math.min(position, end - EDGE_PX))

/** The shortcut of a command, shortened to fit beside its menu entry. */
const useHint = (command: CommandName): string => useKeyOf(command).replace('Shift+', '⇧')

function SelectionEntries(props: QuickAddMenuProps) {
	const { selectedNodeIds, onWrapGroup, onWrapFrame, onUngroup, onSaveAsMacro } = props
	const { t } = useLocale()
	// Hooks must run in the same order at every render, so the hints are read before the early
	// return.
	const hints = { group: useHint('WRAP_GROUP'), frame: useHint('WRAP_FRAME'), ungroup: useHint('UNGROUP') }
	if (selectedNodeIds.length === 0 || !(onWrapGroup || onWrapFrame || onUngroup || onSaveAsMacro)) return null
	return (
		<>
			<MenuLabel>{t('quickAdd.title')}</MenuLabel>
			{onWrapGroup && (
				<MenuItem icon={<Group />} shortcut={hints.group} onSelect={onWrapGroup}>
					{t('quickAdd.wrapGroup')}
				</MenuItem>
			)}
			{onWrapFrame && (
				<MenuItem icon={<Frame />} shortcut={hints.frame} onSelect={onWrapFrame}>
					{t('quickAdd.wrapFrame')}
				</MenuItem>
			)}
			{onUngroup && (
				<MenuItem icon={<Ungroup />} shortcut={hints.ungroup} onSelect={onUngroup}>
					{t('quickAdd.ungroup')}
				</MenuItem>
			)}
			{onSaveAsMacro && (
				<MenuItem icon={<Blocks />} onSelect={onSaveAsMacro}>
					{t('node.overlay.saveMacro.label')}
				</MenuItem>
			)}
			<MenuSeparator />
		</>
	)
}

/**
 * The icon set is loaded when a plugin's icon is first drawn that `iconByName` doesn't know.
 */
const NamedIcon = lazy(() => import('./NamedIcon'))

/**
 * Tries the icons at hand first, then the whole set. The gap has the size of an icon, so labels
 * stay aligned while the set loads or if no name is given.
 */
function PluginItemIcon({ name }: { name?: string }) {
	const Icon = iconByName(name)
	if (Icon) return <Icon />
	const gap = <span className="size-4" />
	return name ? (
		<Suspense fallback={gap}>
			<NamedIcon name={name} />
		</Suspense>
	) : (
		gap
	)
}
