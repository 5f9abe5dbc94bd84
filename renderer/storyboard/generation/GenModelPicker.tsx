/*
 * Offers the candidates in a popover with a search box. The text typed is split into terms, the
 * terms filter the candidates, and the list is cut to `MODEL_LIST_LIMIT` rows. A choice goes to
 * the caller through `onSelect` or `onClear` and closes the popover. Which model counts as chosen
 * stays with the caller, so only the search and the open state live here.
 */
import { Box, ChevronDown, Search } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { knownName, useLocale } from '../../core/locale'
import { isSameModel } from '../../nodes/models'
import { MakerName } from '../../nodes/prompt/MakerName'
import { Badge, Button, Input, Popover, PopoverContent, PopoverTrigger } from '../../ui'
import { MODEL_LIST_LIMIT, type ModelCandidate, modelMatches } from './useModelCandidates'

interface GenModelPickerProps {
	candidates: readonly ModelCandidate[]
	/**
	 * Without a value the button shows `staleLabel` behind a warning sign, or a text that there is
	 * no default model.
	 */
	value?: ModelCandidate
	/** The id of the default model if it can't be used, for example because its provider was switched off. */
	staleLabel?: string
	/** The user has chosen the model, so the list offers to go back to the default one. */
	overridden: boolean
	onSelect(candidate: ModelCandidate): void
	onClear(): void
}

/** Shows which model makes a shot's pictures or films, and lets the user choose another one. */
export function GenModelPicker({ candidates, value, staleLabel, overridden, onSelect, onClear }: GenModelPickerProps) {
	const { t } = useLocale()
	const [isOpen, setOpen] = useState(false)
	const [query, setQuery] = useState('')
	// Every opening and closing goes through here, so a search never carries over to the next time
	// the list is opened.
	const toggle = (open: boolean) => {
		setOpen(open)
		setQuery('')
	}
	// Spaces at either end would give empty terms, which the filter drops: " Foo  bar " becomes
	// "foo" and "bar". A blank search gives no terms.
	const terms = query.toLowerCase().split(/\s+/).filter(Boolean)
	// Holds every match, not only the rows shown. The note under the list needs the full number,
	// and the cut comes later, so a model beyond the limit can still be found by typing more.
	const found = candidates.filter((candidate) => modelMatches(candidate, terms))
	// Choosing a row and going back to the default both use this, so either one closes the list
	// and clears the search.
	const pick = (act: () => void) => {
		act()
		toggle(false)
	}
	return (
		<Popover open={isOpen} onOpenChange={toggle}>
			<PopoverTrigger>
				<Button className="min-w-0 shrink">
					<Box aria-hidden />
					<span className="text-muted-foreground">{t('storyboard.model')}</span>
					<MakerName
						name={value ? knownName(value.modelId) : staleLabel ? `⚠ ${staleLabel}` : t('storyboard.defaultNoModel')}
						model={value}
						className={cn(!value && (staleLabel ? 'text-destructive-ink' : 'text-muted-foreground'))}
					/>
					{overridden && <Badge tone="primary">{t('storyboard.custom')}</Badge>}
					<ChevronDown aria-hidden className="size-3.5!" />
				</Button>
			</PopoverTrigger>
			<PopoverContent className="flex w-64 flex-col gap-1.5 p-1.5">
				<Input
					icon={<Search aria-hidden />}
					aria-label={t('storyboard.searchModelsPlaceholder')}
					placeholder={t('storyboard.searchModelsPlaceholder')}
					value={query}
					onChange={({ target }) => setQuery(target.value)}
				/>
				<div className="max-h-56 overflow-y-auto">
					{found.slice(0, MODEL_LIST_LIMIT).map((candidate) => (
						<button
							key={`${candidate.providerId}::${candidate.modelId}`}
							type="button"
							aria-current={isSameModel(candidate, value)}
							onClick={() => pick(() => onSelect(candidate))}
							className="flex min-h-[30px] w-full flex-wrap items-center gap-x-2 rounded-md px-2.5 py-1 text-left hover:bg-accent aria-[current=true]:bg-primary/15 aria-[current=true]:text-primary-ink"
						>
							<span className="min-w-0 max-w-full grow break-words">{knownName(candidate.modelId)}</span>
							<span className="min-w-0 max-w-full break-words text-muted-foreground text-xs">
								{knownName(candidate.providerName)}
							</span>
						</button>
					))}
					{found.length === 0 && <p className="px-2.5 py-1.5 text-muted-foreground">{t('storyboard.noImageModels')}</p>}
				</div>
				{found.length > MODEL_LIST_LIMIT && (
					<p className="px-2.5 text-muted-foreground text-xs">
						{t('storyboard.modelListTruncated', { total: found.length, shown: MODEL_LIST_LIMIT })}
					</p>
				)}
				{overridden && (
					<Button look="quiet" onClick={() => pick(onClear)}>
						{t('storyboard.restoreDefaultModel')}
					</Button>
				)}
			</PopoverContent>
		</Popover>
	)
}
