import { MousePointerClick } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { Button, EmptyState } from '../../ui'
import { useCanvas, useView } from '../store'
import { openQuickAddAtCentre } from './actions/openQuickAdd'

/** How to begin. Only its button takes the pointer from the canvas below. */
export function EmptyCanvas() {
	const { t } = useLocale()
	const isEmpty = useCanvas((canvas) => canvas.nodes.length === 0)
	const isAdding = useView((view) => view.quickAdd !== undefined)
	if (!isEmpty || isAdding) return null
	return (
		<div className="pointer-events-none fixed inset-0 grid place-items-center">
			<EmptyState
				icon={<MousePointerClick />}
				title={t('canvas.empty')}
				action={
					<Button className="pointer-events-auto" onClick={openQuickAddAtCentre}>
						{t('quickAdd.section.addNode')}
					</Button>
				}
			/>
		</div>
	)
}
