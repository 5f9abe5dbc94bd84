/*
 * Puts the records window together from the figures, the filters, the list and the page buttons.
 * The data, the filters, the position and the error all come from `useRecords`, and the window
 * adds only which row is open and whether everything is being cleared. Rows report changes through
 * `load`, filters through `filter`, and Pages through `turnTo`, so each of them leads back to that
 * one hook.
 */
import { SearchX, Trash2, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { Button, confirm, EmptyState, ErrorLine, IconButton, toast } from '../../ui'
import { JobRecordRow } from './JobRecordRow'
import { RecordFigures } from './RecordFigures'
import { RecordFilterBar } from './RecordFilterBar'
import { RECORDS_PAGE_SIZE, useRecords } from './useRecords'

/** Lists all jobs with their costs and results. */
export function RecordsWindow() {
	const { t } = useLocale()
	const records = useRecords()
	const { page, stats, error, load } = records
	// A single id, so at most one row is open at a time.
	const [expandedId, setExpandedId] = useState<string>()
	const [isClearing, setClearing] = useState(false)
	const list = useRef<HTMLUListElement>(null)

	// This is the offset of the page that has arrived, not of the one asked for, so the effect
	// below waits for the new rows.
	const offset = page?.offset
	// biome-ignore lint/correctness/useExhaustiveDependencies: another page is read from its beginning
	useEffect(() => {
		// Scrolls only if the beginning of the list is above the visible area. Someone who still
		// sees it isn't moved.
		if (list.current && list.current.getBoundingClientRect().top < 0) list.current.scrollIntoView()
	}, [offset])

	// Declining returns before the button becomes busy. Some records may be kept, and the user is
	// told how many. Afterwards the first page is shown, since the current offset may lie beyond
	// what is left.
	const clearAll = async () => {
		const question = { title: t('records.clearAll.title'), message: t('records.clearAll.confirm') }
		if (!(await confirm({ ...question, confirmLabel: t('records.clearAll.button'), danger: true }))) return
		setClearing(true)
		try {
			const { kept } = await ipcClient.jobs.clearAll.invoke()
			if (kept > 0) toast(t('records.clearAll.kept', { count: kept }))
			records.turnTo(0)
		} catch (failure) {
			// Shares the error line with failures of loading. Closing that line calls `fail` with
			// an empty text.
			records.fail(failure)
		}
		setClearing(false)
	}
	// The filter bar depends on `page` but not on its rows, so a filter that matches nothing can
	// still be undone. The empty state is held back during an error, because no rows then needn't
	// mean no records.
	return (
		<ToolWindow
			title={t('records.title')}
			actions={
				<Button busy={isClearing} data-tooltip={t('records.clearAll.tooltip')} onClick={() => void clearAll()}>
					<Trash2 />
					{t('records.clearAll.button')}
				</Button>
			}
			footer={<Pages {...records} />}
		>
			<div className="grid gap-3">
				{stats && <RecordFigures stats={stats} />}
				{page && <RecordFilterBar filters={records.filters} stats={stats} onChange={records.filter} />}
				{error && (
					<ErrorLine
						boxed
						action={
							<IconButton size="sm" label={t('common.close')} onClick={() => records.fail('')}>
								<X />
							</IconButton>
						}
					>
						{error}
					</ErrorLine>
				)}
				{page && page.rows.length > 0 && (
					<ul
						ref={list}
						// The rows are subgrids of this grid, so that their columns are aligned.
						className="surface-card scroll-mt-24 gap-x-3 overflow-hidden rounded-lg md:grid md:grid-cols-[auto_auto_auto_minmax(6rem,1fr)_auto_auto_auto] xl:grid-cols-[auto_minmax(0,2fr)_auto_auto_minmax(6rem,1fr)_auto_auto_auto]"
					>
						{page.rows.map((job) => (
							<JobRecordRow
								key={job.id}
								job={job}
								isExpanded={job.id === expandedId}
								onToggle={() => setExpandedId(job.id === expandedId ? undefined : job.id)}
								onChanged={load}
							/>
						))}
					</ul>
				)}
				{page?.rows.length === 0 && !error && <EmptyState icon={<SearchX />} title={t('records.none')} />}
			</div>
		</ToolWindow>
	)
}

/**
 * The range comes from the offset of the loaded page, while the buttons and the page number use
 * the offset of the hook.
 */
function Pages({ page, offset, turnTo }: Pick<ReturnType<typeof useRecords>, 'page' | 'offset' | 'turnTo'>) {
	const { t } = useLocale()
	if (!page) return null
	const { rows, total } = page
	// With a page size of 50, for example, 120 records make 3 pages. None at all still make 1, so
	// that the footer reads "1 / 1". At offset 100 with 20 rows the range is 101 to 120, and
	// "next" is disabled because 150 is past the total.
	const pages = Math.max(1, Math.ceil(total / RECORDS_PAGE_SIZE))
	return (
		<>
			<span className="mr-auto text-muted-foreground tabular-nums">
				{total === 0
					? t('records.countSummary.empty')
					: t('records.countSummary.range', {
							from: page.offset + 1,
							to: Math.min(page.offset + rows.length, total),
							total,
						})}
			</span>
			<Button disabled={offset === 0} onClick={() => turnTo(offset - RECORDS_PAGE_SIZE)}>
				{t('records.previous')}
			</Button>
			<span className="px-1 tabular-nums">
				{offset / RECORDS_PAGE_SIZE + 1} / {pages}
			</span>
			<Button disabled={offset + RECORDS_PAGE_SIZE >= total} onClick={() => turnTo(offset + RECORDS_PAGE_SIZE)}>
				{t('records.next')}
			</Button>
		</>
	)
}
