/*
 * Lists the layers of the shared board and lets the user add, edit, reorder and delete them. No
 * copy of the layers is kept here: changes go to `commit` as functions that turn the board they
 * are given into the next one, so they don't depend on the board that was last drawn. Patches from
 * the rows and new orders from `useReorder` both go through `change`, which replaces the layer
 * list alone. Adding, activating and deleting commit the board directly, because they touch its
 * other fields.
 */
import { Layers, Plus } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { DEFAULT_LAYERS, type Layer, newLayerId, pickActiveLayer, reorderLayers } from '#shared'
import { useReorder } from '../../canvas/switcher/useReorder'
import { useLocale } from '../../core/locale'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { Button, confirm, EmptyState, Input } from '../../ui'
import { deleteLayer } from './deleteLayer'
import { FIRST_LAYER_COLOR, LayerColorPicker } from './LayerColorPicker'
import { LayerRow } from './LayerRow'

/**
 * The layers of the open canvas. Changes are saved at once. The user can undo them on the canvas, except for the
 * choice of the active layer.
 */
export function LayersWindow() {
	const { t } = useLocale()
	const { board, loaded, commit } = useSharedBoard()
	// The layer whose colour picker is open. As there is one id, opening a picker closes the one
	// in another row. It isn't saved with the board.
	const [recoloredId, setRecoloredId] = useState<string>()

	const { layers, nodes } = board
	const activeId = pickActiveLayer(board.activeLayerId, layers)
	// Replaces the layers and keeps the rest of the board. Inside `update`, use the list it
	// receives and not the outer `layers`, which may be older.
	const change = (update: (layers: Layer[]) => Layer[]) =>
		commit((board) => ({ ...board, layers: update(board.layers) }))
	const order = useReorder(layers, (ids, draggedId) => {
		const place = ids.indexOf(draggedId)
		// Describes the new place by a neighbour, so that the move can be applied to the current
		// layers. If c is dragged to give a, c, b, it goes to the `bottom` side of a. If it is
		// dragged to the front, as in c, a, b, it has no one before it and goes to the `top` side
		// of a.
		const [neighbour, side] = place > 0 ? [ids[place - 1]!, 'bottom' as const] : [ids[1]!, 'top' as const]
		return change((layers) => reorderLayers(layers, draggedId, neighbour, side))
	})

	// The first layer of a new board has an English name in every language, so it is translated here.
	const nameOf = ({ name }: Layer) => (name === DEFAULT_LAYERS[0]?.name ? t('canvas.layer.defaultName') : name)
	// `count` is the number of nodes when the row was drawn. It decides whether to ask and appears
	// in the question.
	const remove = async (layer: Layer, count: number) => {
		// An empty layer is deleted without a question, since no nodes are lost.
		const isWanted =
			count === 0 ||
			(await confirm({
				title: t('layer.delete.title', { name: nameOf(layer) }),
				message: t('layer.delete.body', { count }),
				cancelLabel: t('layer.delete.cancel'),
				confirmLabel: t('layer.delete.confirm'),
				danger: true,
			}))
		// The number of layers is checked again on the current board, because it may have changed
		// while the question was open. The last layer always stays.
		if (isWanted) await commit((board) => (board.layers.length > 1 ? deleteLayer(board, layer.id) : board))
	}
	return (
		<ToolWindow
			title={t('layer.title')}
			footer={
				<NewLayer
					isOff={layers.length === 0}
					onAdd={(layer) =>
						void commit((board) => ({ ...board, layers: [...board.layers, layer], activeLayerId: layer.id }))
					}
				/>
			}
		>
			{loaded && layers.length === 0 && <EmptyState icon={<Layers />} title={t('errors.canvasLoadFailed')} />}
			<ul className="grid grid-cols-1 gap-2">
				{order.items.map((layer) => {
					// Nodes inside groups count by their own `layerId`, whatever layer the group
					// is on.
					const count = nodes.filter((node) => node.layerId === layer.id).length
					return (
						<LayerRow
							key={layer.id}
							{...order.rowProps(layer.id)}
							layer={layer}
							name={nameOf(layer)}
							count={count}
							isActive={layer.id === activeId}
							isRecolored={layer.id === recoloredId}
							onToggleColors={() => setRecoloredId(layer.id === recoloredId ? undefined : layer.id)}
							onActivate={() => void commit((board) => ({ ...board, activeLayerId: layer.id }))}
							onChange={(patch) =>
								void change((layers) => layers.map((other) => (other.id === layer.id ? { ...other, ...patch } : other)))
							}
							onDelete={layers.length > 1 ? () => void remove(layer, count) : undefined}
						/>
					)
				})}
			</ul>
		</ToolWindow>
	)
}

/**
 * The form for a new layer. It is off while there are no layers, which is also the case when the
 * canvas couldn't be loaded.
 */
function NewLayer({ isOff, onAdd }: { isOff: boolean; onAdd(layer: Layer): void }) {
	const { t } = useLocale()
	const [name, setName] = useState('')
	// Previews and picks both land here, as nothing is stored before the form is submitted.
	const [color, setColor] = useState<string>(FIRST_LAYER_COLOR)
	const add = (event: FormEvent) => {
		event.preventDefault()
		// A name of spaces alone adds nothing.
		const given = name.trim()
		if (!given) return
		onAdd({ id: newLayerId(), name: given, visible: true, locked: false, color })
		// Only the name is emptied. The colour stays for the next layer.
		setName('')
	}
	return (
		<form onSubmit={add} className="grid flex-1 gap-3">
			<fieldset disabled={isOff} className="contents">
				<div className="flex gap-2">
					<Input
						value={name}
						placeholder={t('layer.add.placeholder')}
						aria-label={t('layer.add.placeholder')}
						onChange={(event) => setName(event.target.value)}
					/>
					<Button type="submit" look="primary" data-tooltip={t('layer.add.tooltip')}>
						<Plus />
						{t('layer.add.button')}
					</Button>
				</div>
				<LayerColorPicker color={color} onPreview={setColor} onPick={setColor} />
			</fieldset>
		</form>
	)
}
