import { ChevronsDownUp, ChevronsUpDown, Copy, Network, PencilLine, Trash2, Ungroup } from 'lucide-react'
import { useRef } from 'react'
import type { CanvasNode } from '#shared'
import { useLocale } from '../../app/locale'
import { Button, IconButton, Tooltip } from '../../ui'
import { setSelectedNodeIds, useView } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { GroupColorButton } from './GroupColorButton'
import { usePlaceAbove } from './usePlaceAbove'

/** What can be done with a selected group. */
export function GroupToolbar({ node }: { node: CanvasNode }) {
	const { onAutoLayout, onUngroup, onUpdateNode, onDuplicateNode, onDeleteNode } = useCallbacks()
	const { t } = useLocale()
	const toolbar = useRef<HTMLDivElement>(null)
	usePlaceAbove(toolbar, node.id)
	return (
		<div ref={toolbar} role="toolbar" className="node-toolbar surface-floating">
			{onAutoLayout && (
				<>
					<Tooltip text="Smart layout: rearrange nodes inside the group by topology">
						<Button look="quiet" onClick={onAutoLayout}>
							<Network />
							{t('commandPalette.layout.auto.title')}
						</Button>
					</Tooltip>
					<Divider />
				</>
			)}
			<GroupColorButton node={node} />
			<IconButton label="Rename group" onClick={() => useView.setState({ renamedGroupId: node.id })}>
				<PencilLine />
			</IconButton>
			<IconButton
				label={node.collapsed ? 'Expand group' : 'Collapse group'}
				onClick={() => onUpdateNode(node.id, { collapsed: !node.collapsed })}
			>
				{node.collapsed ? <ChevronsUpDown /> : <ChevronsDownUp />}
			</IconButton>
			{onUngroup && (
				<IconButton label="Ungroup (preserve child node positions)" onClick={onUngroup}>
					<Ungroup />
				</IconButton>
			)}
			<Divider />
			<IconButton label="Duplicate group" onClick={() => onDuplicateNode(node)}>
				<Copy />
			</IconButton>
			<IconButton
				label="Delete group (along with child nodes)"
				onClick={() => {
					onDeleteNode(node.id)
					setSelectedNodeIds([])
				}}
			>
				<Trash2 />
			</IconButton>
		</div>
	)
}

const Divider = () => <span className="mx-1 h-4 w-px bg-border" />
