/*
 * Draws the toolbar for flow-chart nodes, with a type menu, a colour choice and buttons for the
 * usual steps on a node. It keeps no state of its own: choices go out through the canvas actions,
 * and the marked type, icon and colour are read from the `node` prop when the changed node comes
 * back. Icons are stored on nodes as names, which `overlayIconFor` turns into components for both
 * the menu's button and its entries.
 */
import {
	ArrowRight,
	Blocks,
	CheckCircle2,
	ChevronDown,
	Cpu,
	Database,
	FileText,
	Globe,
	Images,
	LibraryBig,
	Lock,
	type LucideIcon,
	ShieldCheck,
	Sparkles,
	Trash2,
	X,
	Zap,
} from 'lucide-react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import { COLOR_CHOICES } from '../../../canvas/defaultColors'
import { setSelectedNodeIds } from '../../../canvas/store'
import { addNextStep } from '../../../canvas/workspace/actions/addNodes'
import { changeNode, deleteNode } from '../../../canvas/workspace/actions/changeBoard'
import { openMacroLibrary, saveSelectionAsMacro, toggleLibrary } from '../../../canvas/workspace/actions/openPanels'
import { useKeyOf } from '../../../canvas/workspace/commandKeys'
import { type TextKey, useLocale } from '../../../core/locale'
import { Button, IconButton, Menu, MenuItem, ToolbarDivider, Tooltip } from '../../../ui'
import { ColorPopover } from './ColorPopover'
import { DuplicateButton } from './DuplicateButton'

/**
 * Nodes store these keys as text, so renaming a key sends nodes that already hold it to the
 * fallback icon.
 */
const ICONS: Record<string, LucideIcon> = {
	ShieldCheck,
	Database,
	Sparkles,
	Cpu,
	Globe,
	Lock,
	CheckCircle2,
	FileText,
}
/**
 * `Zap` isn't in `ICONS` and needn't be, because unknown names and a missing icon end at the
 * fallback, which is `Zap` itself.
 */
const overlayIconFor = (name = ''): LucideIcon => ICONS[name] ?? Zap

/**
 * Each row holds the type written to the node, the key of its label and the name of its icon.
 * Choosing `database` writes `{ type: 'database', icon: 'Database' }` in one change.
 */
const FLOW_TYPE_CHOICES: [type: string, label: TextKey, icon: string][] = [
	['process', 'node.overlay.flow.process', 'Zap'],
	['decision', 'node.overlay.flow.decision', 'ShieldCheck'],
	['database', 'node.overlay.flow.database', 'Database'],
	['ai', 'node.overlay.flow.ai', 'Sparkles'],
	['start', 'node.overlay.flow.start', 'CheckCircle2'],
	['end', 'node.overlay.flow.end', 'Lock'],
	['note', 'node.overlay.flow.note', 'FileText'],
]

/** The tools for nodes whose kind has none of its own, such as the nodes of a flow chart. */
export function FlowTools({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	// `||` also replaces an empty string. A node without a colour therefore shows the first
	// choice, and `ColorPopover` marks that entry, although nothing is stored until the user picks
	// one.
	const color = node.color || COLOR_CHOICES[0]![1]
	return (
		<>
			<TypeMenu node={node} />
			<ColorPopover
				trigger={
					<IconButton label={t('node.overlay.changeColor.title')}>
						<span className="size-3.5 rounded-full" style={{ backgroundColor: color }} />
					</IconButton>
				}
				colors={COLOR_CHOICES.map(([label, value]) => [t(label), value])}
				current={color}
				onPick={(picked) => changeNode(node.id, { color: picked })}
			/>
			<ToolbarDivider />
			<Tooltip text={t('node.overlay.next.title')}>
				<Button look="quiet" onClick={() => addNextStep(node)}>
					<ArrowRight />
					{t('node.overlay.next.label')}
				</Button>
			</Tooltip>
			<Tooltip text={t('node.overlay.library.title')}>
				<Button look="quiet" onClick={toggleLibrary}>
					<Images />
					{t('node.overlay.library.label')}
				</Button>
			</Tooltip>
			<Tooltip text={t('node.overlay.saveMacro.title')}>
				<Button look="quiet" onClick={saveSelectionAsMacro}>
					<Blocks />
					{t('node.overlay.saveMacro.label')}
				</Button>
			</Tooltip>
			<IconButton label={t('node.overlay.openMacro.title')} onClick={openMacroLibrary}>
				<LibraryBig />
			</IconButton>
			<ToolbarDivider />
			<DuplicateButton node={node} />
			<IconButton
				label={t('node.overlay.delete.title')}
				shortcut={useKeyOf('DELETE_SELECTED')}
				onClick={() => deleteNode(node.id)}
			>
				<Trash2 />
			</IconButton>
			<IconButton label={t('node.overlay.deselect.title')} onClick={() => setSelectedNodeIds([])}>
				<X />
			</IconButton>
		</>
	)
}

function TypeMenu({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	// The button follows the stored icon, not the type, so the two can differ if the icon was set
	// elsewhere.
	const Icon = overlayIconFor(node.icon)
	return (
		<Menu
			trigger={
				<Button
					look="quiet"
					data-tooltip={t('node.overlay.changeType.title')}
					// In the smallest windows the toolbar has to fit beside the canvas's name, even if that is long.
					className="max-w-48 max-[1020px]:max-w-35"
				>
					<Icon />
					<span className="truncate">{nodeDisplayName(node) || node.type}</span>
					<ChevronDown />
				</Button>
			}
		>
			{FLOW_TYPE_CHOICES.map(([type, label, icon]) => {
				// JSX takes lower-case tags for HTML elements, so the component needs a
				// capitalised name.
				const Face = overlayIconFor(icon)
				return (
					<MenuItem
						key={type}
						icon={<Face />}
						checked={type === node.type}
						onSelect={() => changeNode(node.id, { type, icon })}
					>
						{t(label)}
					</MenuItem>
				)
			})}
		</Menu>
	)
}
