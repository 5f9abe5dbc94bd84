/*
 * Draws the toolbar above a group or frame and passes its clicks on to the canvas callbacks.
 * Buttons whose callback is optional are left out when it is missing. Renaming and clearing the
 * selection go straight to the stores instead, and a registered UI can add tools at the end.
 */
import { Blocks, ChevronsDownUp, ChevronsUpDown, Copy, Network, PencilLine, Trash2, Ungroup } from 'lucide-react'
import { useRef } from 'react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, IconButton, ToolbarDivider, Tooltip } from '../../ui'
import { getDefinedUi } from '../registry/nodeRegistry'
import { setSelectedNodeIds, useView } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { useKeyOf } from '../workspace/commandKeys'
import { GroupColorButton } from './GroupColorButton'
import { usePlaceAbove } from './usePlaceAbove'

const EDGE_PX = 12

/** What can be done with a selected group or frame. */
export function GroupToolbar({ node }: { node: CanvasNode }) {
	// `onAutoLayout` and `onUngroup` serve directly as click handlers, so they receive the click
	// event and not the id of this node.
	const { onAutoLayout, onSaveGroupAsMacro, onUngroup, onUpdateNode, onDuplicateNode, onDeleteNode } = useCallbacks()
	// Frames can't be saved as a template. TypeScript also narrows `onSaveGroupAsMacro` through
	// this constant, which lets the button below call it without another check.
	const canBeTemplate = onSaveGroupAsMacro && node.type === 'group'
	const { t } = useLocale()
	// These are hooks, so they are called on each render, even when the ungroup button is not
	// drawn.
	const keys = {
		ungroup: useKeyOf('UNGROUP'),
		duplicate: useKeyOf('DUPLICATE_NODE'),
		delete: useKeyOf('DELETE_SELECTED'),
	}
	// The capital letter matters: JSX would take a lower-case name for an HTML tag.
	const AddedTools = getDefinedUi()?.AddedTools
	// Belongs on the outer element, which `usePlaceAbove` is given to place; the toolbar's own
	// look is on the inner one.
	const place = useRef<HTMLDivElement>(null)
	usePlaceAbove(place, node.id, EDGE_PX)
	return (
		<div ref={place} className="above-node">
			<div role="toolbar" aria-label={nodeDisplayName(node)} className="node-toolbar surface-floating">
				{onAutoLayout && (
					<Tooltip text={t('groupToolbar.layout.title')}>
						<Button look="quiet" onClick={onAutoLayout}>
							<Network />
							{t('commandPalette.layout.auto.title')}
						</Button>
					</Tooltip>
				)}
				{canBeTemplate && (
					<Tooltip text={t('groupToolbar.saveMacro.title')}>
						<Button look="quiet" onClick={() => onSaveGroupAsMacro(node.id)}>
							<Blocks />
							{t('node.overlay.saveMacro.label')}
						</Button>
					</Tooltip>
				)}
				{(onAutoLayout || canBeTemplate) && <ToolbarDivider />}
				<GroupColorButton node={node} />
				<IconButton
					label={t('groupToolbar.rename.title')}
					onClick={() => useView.setState({ renamedContainerId: node.id })}
				>
					<PencilLine />
				</IconButton>
				<IconButton
					label={t(node.collapsed ? 'groupToolbar.expand.title' : 'groupToolbar.collapse.title')}
					onClick={() => onUpdateNode(node.id, { collapsed: !node.collapsed })}
				>
					{node.collapsed ? <ChevronsUpDown /> : <ChevronsDownUp />}
				</IconButton>
				{onUngroup && (
					<IconButton label={t('groupToolbar.ungroup.title')} shortcut={keys.ungroup} onClick={onUngroup}>
						<Ungroup />
					</IconButton>
				)}
				<ToolbarDivider />
				<IconButton
					label={t('groupToolbar.duplicate.title')}
					shortcut={keys.duplicate}
					onClick={() => onDuplicateNode(node)}
				>
					<Copy />
				</IconButton>
				<IconButton
					label={t('groupToolbar.delete.title')}
					shortcut={keys.delete}
					onClick={() => {
						onDeleteNode(node.id)
						// Empties the whole selection, so that the id of the deleted container
						// can't remain in it.
						setSelectedNodeIds([])
					}}
				>
					<Trash2 />
				</IconButton>
				{AddedTools && <AddedTools node={node} />}
			</div>
		</div>
	)
}
