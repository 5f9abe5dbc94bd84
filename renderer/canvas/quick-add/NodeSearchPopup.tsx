/*
 * Shows a search box with the matching nodes below it. The parent owns the query and the matches:
 * typing goes out through `onQueryChange`, and new matches come back as props. Only the marked row
 * is kept here. The focus stays in the input while the arrow keys move the mark, and
 * `aria-activedescendant` tells screen readers which row that is.
 */
import { Search } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { cn, nodeDisplayName } from '#shared'
import { useLocale } from '../../core/locale'
import { typeLabel } from '../registry/typeNames'
import type { NodeSearchPopupProps } from '../view/callbacks'

/** A search box over the nodes, with a list that the arrow keys walk. */
export function NodeSearchPopup({ query, matches, onQueryChange, onSelect, onClose }: NodeSearchPopupProps) {
	const { t } = useLocale()
	const [wanted, setWanted] = useState(0)
	// The list can shrink under the wanted row: with row 5 wanted and 3 matches, row 2 is marked.
	// Without matches the result is 0, where `matches[0]` is `undefined`, so Enter does nothing.
	const marked = Math.max(0, Math.min(wanted, matches.length - 1))

	const keys: Record<string, () => void> = {
		// Steps start from the marked row, not the wanted one, so that each press has a visible
		// effect after the list shrank. In an empty list this sets -1, which the clamp above turns
		// into 0.
		ArrowDown: () => setWanted(Math.min(marked + 1, matches.length - 1)),
		ArrowUp: () => setWanted(Math.max(marked - 1, 0)),
		Enter: () => matches[marked] && onSelect(matches[marked].id),
		Escape: onClose,
	}
	const onKeyDown = (event: KeyboardEvent) => {
		const act = keys[event.key]
		// While Chinese is composed, these keys pick characters.
		if (!act || event.nativeEvent.isComposing) return
		// Keeps the arrow keys from also moving the text cursor. Keys without an entry have
		// returned by now and type as usual.
		event.preventDefault()
		act()
	}
	return (
		<div className="surface-floating -translate-x-1/2 fixed top-edge left-1/2 z-40 w-[360px] animate-appear overflow-hidden rounded-xl">
			<label className="flex h-11 items-center gap-2.5 px-3.5">
				<Search aria-hidden className="text-muted-foreground" />
				<input
					autoFocus
					role="combobox"
					aria-expanded={matches.length > 0}
					aria-controls="node-search-matches"
					aria-activedescendant={matches[marked] && `node-search-${marked}`}
					aria-label={t('canvasSearch.placeholder')}
					placeholder={t('canvasSearch.placeholder')}
					value={query}
					onChange={(event) => {
						// A new query starts at its first match, not at the row number that was
						// marked before.
						setWanted(0)
						onQueryChange(event.target.value)
					}}
					onKeyDown={onKeyDown}
					className="min-w-0 flex-1 bg-transparent text-base outline-none"
				/>
			</label>
			{matches.length > 0 && <Matches matches={matches} marked={marked} onSelect={onSelect} />}
			<div role="status">
				{query.trim() !== '' && matches.length === 0 && (
					<p className="border-t px-4 py-4.5 text-center text-muted-foreground">{t('canvasSearch.empty')}</p>
				)}
			</div>
		</div>
	)
}

type MatchesProps = Pick<NodeSearchPopupProps, 'matches' | 'onSelect'> & { marked: number }

/**
 * The row ids have to keep the form `node-search-<index>`, because the input refers to them.
 */
function Matches({ matches, marked, onSelect }: MatchesProps) {
	const { locale } = useLocale()
	const list = useRef<HTMLDivElement>(null)
	// Row `marked` is child `marked` only while each match draws exactly one element in the list.
	// `nearest` doesn't scroll if the row is already in view.
	useEffect(() => {
		list.current?.children[marked]?.scrollIntoView({ block: 'nearest' })
	}, [marked])

	return (
		<div
			ref={list}
			id="node-search-matches"
			role="listbox"
			tabIndex={-1}
			className="max-h-64 overflow-y-auto border-t p-1.5"
		>
			{matches.map((node, index) => (
				<button
					key={node.id}
					id={`node-search-${index}`}
					type="button"
					role="option"
					tabIndex={-1}
					aria-selected={index === marked}
					onClick={() => onSelect(node.id)}
					className={cn(
						'flex min-h-[30px] w-full items-center gap-3 rounded-md px-2.5 text-left hover:bg-accent/60',
						index === marked && 'bg-accent text-accent-foreground',
					)}
				>
					<span className="min-w-0 flex-1 truncate">{nodeDisplayName(node)}</span>
					<span className="text-muted-foreground text-xs">{typeLabel(node.type, locale)}</span>
				</button>
			))}
		</div>
	)
}
