/*
 * Shows a few sample controls in the current theme and accent, with a sample node that glows when
 * `nodeGlow` is on.
 */
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Badge, Button, Switch } from '../../ui'

/** What the choices below look like. It takes no clicks. */
export function LookPreview({ nodeGlow }: { nodeGlow: boolean }) {
	const { t } = useLocale()
	// `inert` keeps the samples out of reach of the keyboard too. The switch is fixed to on, so
	// its handler has nothing to do.
	return (
		<div inert className="flex flex-wrap items-center gap-5 px-4 py-4">
			<Button look="primary">{t('settings.appearance.preview.button')}</Button>
			<Switch checked onChange={() => {}} />
			<Badge tone="primary">{t('settings.appearance.preview.selected')}</Badge>
			<span
				className={cn(
					'rounded-md border px-3 py-1.5 text-muted-foreground transition',
					nodeGlow && 'border-primary text-primary-ink shadow-[0_0_8px_var(--primary)]',
				)}
			>
				{t('settings.appearance.preview.node')}
			</span>
		</div>
	)
}
