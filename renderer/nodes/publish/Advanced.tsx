import { ChevronDown } from 'lucide-react'
import { type CanvasNode, cn } from '#shared'
import { useLocale } from '../../app/locale'
import { splitTags } from '../../app/publishing/splitTags'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { Checkbox, Field, SavedInput } from '../../ui'
import { publishSettings } from './publishData'

interface AdvancedProps {
	node: CanvasNode
	isOpen: boolean
	onToggle(): void
}

export function Advanced({ node, isOpen, onToggle }: AdvancedProps) {
	const { t } = useLocale()
	const { scheduledAt, tags, autoCover } = publishSettings(node)
	return (
		<section className="grid rounded-lg border">
			<button
				type="button"
				aria-expanded={isOpen}
				onClick={onToggle}
				className="flex cursor-pointer items-center gap-2 rounded-lg px-3 py-2 text-left hover:bg-accent/50"
			>
				<span className="grid flex-1">
					<span className="font-medium">{t('node.publish.advanced')}</span>
					<span className="text-muted-foreground text-xs">{t('node.publish.advancedHint')}</span>
				</span>
				<ChevronDown aria-hidden className={cn('text-muted-foreground transition', isOpen && 'rotate-180')} />
			</button>
			{isOpen && (
				<div className="grid gap-3 border-t p-3">
					<Field label={t('node.publish.scheduledAt')}>
						<SavedInput
							type="datetime-local"
							stored={formatLocalDateTime(scheduledAt)}
							onSave={(typed) => changeNodeData(node.id, { scheduledAt: new Date(typed).getTime() || 0 })}
						/>
					</Field>
					<SavedInput
						aria-label={t('node.publish.topicTagsPh')}
						placeholder={t('node.publish.topicTagsPh')}
						stored={tags.join(', ')}
						onSave={(typed) => changeNodeData(node.id, { tags: splitTags(typed) })}
					/>
					<Checkbox
						checked={autoCover !== false}
						onChange={(checked) => changeNodeData(node.id, { autoCover: checked })}
					>
						{t('node.publish.autoCover')}
					</Checkbox>
					<p className="text-muted-foreground text-xs">{t('node.publish.autoPublishNote')}</p>
					<p className="text-muted-foreground text-xs">{t('node.publish.scheduledNote')}</p>
				</div>
			)}
		</section>
	)
}

/** As a field for date and time takes it. */
function formatLocalDateTime(time: number): string {
	if (!time) return ''
	const date = new Date(time)
	return new Date(time - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16)
}
