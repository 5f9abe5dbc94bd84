/*
 * Draws the controls that narrow the list of records: status, search text, type, provider, model
 * and time. It keeps no state. Each control shows its value from `filters` and reports a change
 * through `onChange`, naming only the fields that differ, so the owner has to merge them into the
 * current filters.
 */
import { Search } from 'lucide-react'
import { JOB_TYPES, type JobStats } from '#shared'
import { knownName, useLocale } from '../../core/locale'
import { Chip, Input, Select } from '../../ui'
import { RECORD_STATUS_FILTERS, RECORD_TIME_WINDOWS, type RecordFilters } from './useRecords'

interface RecordFilterBarProps {
	filters: RecordFilters
	/**
	 * Missing until the statistics are known. The provider and model lists then offer "all" and
	 * whatever is chosen.
	 */
	stats?: JobStats
	onChange(changes: Partial<RecordFilters>): void
}

/** The filters of the list. Providers and models can only be chosen if one of their jobs has cost something. */
export function RecordFilterBar({ filters, stats, onChange }: RecordFilterBarProps) {
	const { t } = useLocale()
	// Builds the options for providers and models from the keys of a cost table; the amounts are
	// ignored. With costs for "b" and "a" and "c" chosen, the options are "all", a, b, c.
	const choices = (all: string, chosen: string, costs: Record<string, number> = {}) => {
		// The chosen provider or model stays in the list, even if its records were deleted.
		const ids = new Set(chosen ? [...Object.keys(costs), chosen] : Object.keys(costs))
		// The empty value stands for "all", which is why it is also what `chosen` is compared with
		// above. Sorting goes by id, not by the label shown.
		return [{ value: '', label: all }, ...[...ids].sort().map((id) => ({ value: id, label: knownName(id) }))]
	}
	// Each key is also the end of a translation key, so a new time window needs its own text.
	const times = Object.keys(RECORD_TIME_WINDOWS) as (keyof typeof RECORD_TIME_WINDOWS)[]
	// Choosing a provider also resets the model, because the old model may not belong to it and
	// the list would then come out empty.
	return (
		// The filters stay in view while the list scrolls.
		<div className="-top-5 -mx-5 sticky z-10 grid gap-2 bg-background px-5 py-2">
			<div className="flex flex-wrap items-center gap-1.5">
				{RECORD_STATUS_FILTERS.map((status) => (
					<Chip key={status} pressed={status === filters.status} onClick={() => onChange({ status })}>
						{t(`records.tab.${status}`)}
					</Chip>
				))}
				<Input
					icon={<Search />}
					value={filters.search}
					placeholder={t('records.search.placeholder')}
					aria-label={t('records.search.placeholder')}
					onChange={(event) => onChange({ search: event.target.value })}
					className="ml-auto max-w-60"
				/>
			</div>
			<div className="grid grid-cols-2 gap-2 sm:grid-cols-4">
				<Select
					label={t('records.filter.typeTitle')}
					value={filters.type}
					options={[
						{ value: '' as const, label: t('records.filter.typeAll') },
						...JOB_TYPES.map((value) => ({ value, label: t(`records.type.${value}`) })),
					]}
					onChange={(type) => onChange({ type })}
				/>
				<Select
					label={t('records.filter.providerTitle')}
					value={filters.providerId}
					options={choices(t('records.filter.providerAll'), filters.providerId, stats?.costByProvider)}
					onChange={(providerId) => onChange({ providerId, modelId: '' })}
				/>
				<Select
					label={t('records.filter.modelTitle')}
					value={filters.modelId}
					options={choices(t('records.filter.modelAll'), filters.modelId, stats?.costByModel)}
					onChange={(modelId) => onChange({ modelId })}
				/>
				<Select
					label={t('records.filter.timeTitle')}
					value={filters.time}
					options={[
						{ value: 'all' as const, label: t('records.filter.timeAll') },
						...times.map((value) => ({ value, label: t(`records.filter.time${value}`) })),
					]}
					onChange={(time) => onChange({ time })}
				/>
			</div>
		</div>
	)
}
