/*
 * Draws a plugin's list with buttons to move, delete and add rows. It changes nothing itself: a
 * click calls the list's callback, and the plugin then has to change `items` and ask for another
 * drawing. Which buttons appear depends on the callbacks that the list has, and the content of
 * each row comes from the `row` function of the caller.
 */
import { ArrowDown, ArrowUp, Plus, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { useLocale } from '../../core/locale'
import { Button, IconButton } from '../../ui'
import { SettingsGroup } from '../../ui/SettingsPage'
import { readFlag, type SettingItem, type SettingList } from './settingsTab'

/** Rows that the user can move and remove. `onReorder` and `onDelete` get their positions among the visible rows. */
export function SettingListView({ list, row }: { list: SettingList; row(item: SettingItem): ReactNode }) {
	const { t } = useLocale()
	const { heading, emptyState, addItem, onReorder, onDelete } = list
	// With items A, B and C where B is hidden, C has position 1, so its button for moving up calls
	// `onReorder(1, 0)`.
	const items = list.items.filter(({ visible }) => readFlag(visible, true))
	// Without rows, an empty text or an add button, the heading is left out too.
	if (items.length === 0 && !emptyState && !addItem) return null
	return (
		<SettingsGroup heading={heading}>
			{items.length === 0 && emptyState && <p className="px-4 py-6 text-center text-muted-foreground">{emptyState}</p>}
			{items.map((item, index) => (
				<div key={index} className="flex items-center gap-0.5 pr-3">
					<div className="min-w-0 flex-1">{row(item)}</div>
					{onReorder && (
						<>
							<IconButton
								label={t('plugin.host.reorder.up')}
								disabled={index === 0}
								onClick={() => onReorder(index, index - 1)}
							>
								<ArrowUp />
							</IconButton>
							<IconButton
								label={t('plugin.host.reorder.down')}
								disabled={index === items.length - 1}
								onClick={() => onReorder(index, index + 1)}
							>
								<ArrowDown />
							</IconButton>
						</>
					)}
					{onDelete && (
						<IconButton label={t('plugin.host.reorder.delete')} onClick={() => onDelete(index)}>
							<Trash2 />
						</IconButton>
					)}
				</div>
			))}
			{addItem && (
				<div className="p-2">
					<Button look="quiet" className="w-full" onClick={() => addItem.action()}>
						<Plus aria-hidden />
						{addItem.name}
					</Button>
				</div>
			)}
		</SettingsGroup>
	)
}
