/*
 * Shows one task with the model that serves it, and lets the user pick another or go back to
 * having picked none. The candidates and the stored route decide what appears: a picker, a button
 * that clears a stale route, or a note that no model is available. The picker is hidden while the
 * route is stale, so the user has to clear that route first. Nothing is stored here; picks and
 * clears go to the parent.
 */
import { type AiTask, cn, type TaskRoute } from '#shared'
import { useAnswer } from '../../core/answers'
import { useLocale } from '../../core/locale'
import { servingModel } from '../../core/servingModel'
import { Button } from '../../ui'
import { type ProviderEntry, providersForTask, type TaskCatalogEntry } from '../catalog'
import { RouteModelPicker } from './RouteModelPicker'
import { routeCandidates } from './routeCandidates'

interface TaskRouteRowProps {
	entry: TaskCatalogEntry
	providers: ProviderEntry[]
	/** What was picked for the task, if anything. */
	current: TaskRoute | undefined
	onSetRoute(route: TaskRoute): void
	onClearRoute(task: AiTask): void
}

export function TaskRouteRow({ entry, providers, current, onSetRoute, onClearRoute }: TaskRouteRowProps) {
	const { t, locale } = useLocale()
	const { task, label, desc, color, badge } = entry
	const cap = t(`capability.${entry.cap}`)
	// The English note needs an article, chosen by the first letter: "Image" becomes "an Image",
	// "Text" becomes "a Text". Other languages get the bare word, as do the title and the tooltip
	// below.
	const asked = locale === 'en-US' ? `${/^[AI]/.test(cap) ? 'an' : 'a'} ${cap}` : cap
	// The picker shows this model and not `current`, so it can show one even when nothing was
	// picked. The clear button depends on `current` instead, since only a picked route can be
	// cleared.
	const serving = useAnswer(servingModel.queryOptions(task)).data
	const candidates = routeCandidates(providers, entry)
	// A route is stale when its provider is no longer among those for the task. The model isn't
	// compared; the picker can show one that its candidates lack.
	const isStale =
		current !== undefined && !providersForTask(providers, task).some(({ id }) => id === current.providerId)
	const clear = () => onClearRoute(task)
	// Falls back to the id, so that a model whose provider isn't in the list still gets a readable
	// label.
	const nameOf = (providerId: string) => providers.find(({ id }) => id === providerId)?.name ?? providerId

	return (
		<div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3">
			<span
				aria-hidden
				className="flex size-9 shrink-0 items-center justify-center rounded-full font-semibold text-[10px] text-black"
				style={{ backgroundColor: color }}
			>
				{badge}
			</span>
			<div className="grid min-w-32 flex-1 justify-items-start gap-0.5">
				<span className="font-medium">{label}</span>
				<span className="text-muted-foreground text-xs">{desc}</span>
				{isStale && (
					<Button size="sm" data-tooltip={t('routing.clear.tooltip')} onClick={clear} className="text-warning-ink">
						{t('routing.stale.button')}
					</Button>
				)}
				{candidates.length === 0 && (
					<span className="text-warning-ink text-xs">{t('routing.noModels.note', { cap: asked })}</span>
				)}
			</div>
			<div className={cn('max-w-full max-[640px]:w-full', candidates.length > 0 && !isStale && 'w-60')}>
				{candidates.length === 0 && (
					<p
						data-tooltip={t('routing.noModels.tooltip', { cap })}
						className="text-muted-foreground min-[641px]:text-right"
					>
						{t('routing.noModels.title', { cap })}
					</p>
				)}
				{candidates.length > 0 && !isStale && (
					<RouteModelPicker
						label={label}
						candidates={candidates}
						value={serving ? { ...serving, providerName: nameOf(serving.providerId) } : undefined}
						onChange={({ providerId, modelId }) => onSetRoute({ task, providerId, modelId })}
						onClear={current && clear}
					/>
				)}
			</div>
		</div>
	)
}
