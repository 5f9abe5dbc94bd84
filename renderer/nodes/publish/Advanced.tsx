/*
 * Shows the settings of a post that are needed less often, in a card that folds: its time, its
 * topic tags and the automatic cover. Values are read from the node and saved back to it one by
 * one. Whether the card is open belongs to the parent, because the form's menu switches it too.
 */
import type { CanvasNode } from '#shared'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../core/locale'
import { splitTags } from '../../core/publishing/splitTags'
import { Card, Checkbox, Disclosure, Field, SavedInput } from '../../ui'
import { publishSettings } from './publishData'

interface AdvancedProps {
	node: CanvasNode
	isOpen: boolean
	onToggle(isOpen: boolean): void
}

export function Advanced({ node, isOpen, onToggle }: AdvancedProps) {
	const { t, locale } = useLocale()
	// A time of 0 means that none is set; clearing the field gives `NaN`, which `|| 0` turns into
	// that. `autoCover` counts as on unless it is exactly false.
	const { scheduledAt, tags, autoCover } = publishSettings(node)
	return (
		// `overflow-hidden` would let the form's grid shrink this card to a line.
		<Card className="overflow-clip">
			<Disclosure
				title={t('node.publish.advanced')}
				note={t('node.publish.advancedHint')}
				isOpen={isOpen}
				onToggle={onToggle}
			>
				<div className="grid gap-3">
					<Field label={t('node.publish.scheduledAt')}>
						<SavedInput
							// The field needs its own `lang`, because the page's is set too late for a field that is just being
							// created.
							lang={locale}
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
			</Disclosure>
		</Card>
	)
}

/** The value of a `datetime-local` field. */
function formatLocalDateTime(time: number): string {
	if (!time) return ''
	const date = new Date(time)
	// `toISOString` writes UTC, so the time is shifted first to make the UTC digits read as local
	// ones. At UTC+8 the offset is -480 minutes: 04:00 UTC moves on by 8 hours and reads 12:00.
	// The first 16 characters end at the minutes.
	return new Date(time - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16)
}
