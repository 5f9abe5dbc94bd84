/*
 * Builds two library tabs from the same list of styles: one with all of them and chips for the
 * categories, one with those that aren't built in. Each tab filters the list and gives the result
 * to `StyleGrid`, while the `StyleTab` around it chooses between loading, failure and content.
 * Both levels call `useStyles`, since a tab falls back to an empty list and can't tell “not
 * loaded” from “no styles”.
 */
import { Palette, SearchX } from 'lucide-react'
import type { ReactNode } from 'react'
import { create } from 'zustand'
import { whyOf } from '#shared'

import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { Button, Chip, EmptyState, ErrorLine, Spinner } from '../../ui'
import type { LibraryTabProps } from './LibraryTabs'
import { StyleGrid } from './StyleGrid'
import { matchesStyle, styleCategoryLabel } from './styleTexts'

const ALL = 'all'
/**
 * Lives outside the component, so the chosen category survives when the tab unmounts.
 */
const usePlaza = create(() => ({ category: ALL }))
const pickCategory = (category: string) => usePlaza.setState({ category })

/** Loads the styles, in the order in which they are shown. */
const useStyles = (isShown: boolean) => useAnswer({ ...queryOf(ipcClient.styles.list), enabled: isShown })

/** Every style, by category. */
export function StylePlaza({ isShown, query, onClearQuery }: LibraryTabProps) {
	const { t, locale } = useLocale()
	const { category } = usePlaza()
	const { data: styles = [] } = useStyles(isShown)
	// A `Set` keeps the order of first appearance: painting, genre, painting gives the chips
	// painting, genre. It is built from all styles, not from `found`, so the chips stay while the
	// user types.
	const categories = [...new Set(styles.map((style) => style.category))]
	const found = styles.filter(
		(style) => (category === ALL || style.category === category) && matchesStyle(style, query),
	)
	return (
		<StyleTab
			isShown={isShown}
			above={[ALL, ...categories].map((id) => (
				<Chip key={id} pressed={id === category} onClick={() => pickCategory(id)}>
					{id === ALL ? t('assetLibrary.allCategory') : styleCategoryLabel(id, locale)}
				</Chip>
			))}
			count={styles.length}
		>
			{found.length > 0 ? (
				<StyleGrid styles={found} />
			) : (
				<EmptyState
					icon={<SearchX />}
					title={t('assetLibrary.emptyMatch')}
					action={
						<Button
							onClick={() => {
								// Either the category or the query can be what hides everything,
								// so both are reset. The query belongs to the parent.
								pickCategory(ALL)
								onClearQuery()
							}}
						>
							{t('assetLibrary.resetSearch')}
						</Button>
					}
				/>
			)}
		</StyleTab>
	)
}

/** The styles that people saved themselves. */
export function OwnStyles({ isShown, query }: LibraryTabProps) {
	const { t } = useLocale()
	// Empty while loading too, but `StyleTab` doesn't show its children then, so the “empty” text
	// can't appear too early.
	const own = useStyles(isShown).data?.filter((style) => !style.builtin) ?? []
	const found = own.filter((style) => matchesStyle(style, query))
	return (
		<StyleTab isShown={isShown} count={own.length}>
			{found.length > 0 ? (
				<StyleGrid styles={found} />
			) : (
				<EmptyState
					icon={<Palette />}
					title={t(own.length > 0 ? 'assetLibrary.emptyMatch' : 'assetLibrary.emptyMine')}
				/>
			)}
		</StyleTab>
	)
}

interface StyleTabProps {
	isShown: boolean
	above?: ReactNode
	/**
	 * The number before searching and filtering; at 0 no total is shown.
	 */
	count: number
	children: ReactNode
}

function StyleTab({ isShown, above, count, children }: StyleTabProps) {
	const { t, locale } = useLocale()
	const { data: styles, error } = useStyles(isShown)
	// An empty array is truthy and counts as loaded. Once there is data, an error no longer
	// replaces the content.
	if (!styles) {
		return error ? (
			<ErrorLine className="p-5">
				{t('assetLibrary.loadFailed', { error: translateReason(whyOf(error), locale) })}
			</ErrorLine>
		) : (
			<EmptyState icon={<Spinner />} title={t('assetLibrary.loading')} />
		)
	}
	return (
		<div className="flex h-full flex-col">
			<div className="flex flex-wrap items-center gap-1.5 px-4 pt-3">
				{above}
				{count > 0 && (
					<span className="ml-auto text-muted-foreground text-xs tabular-nums">
						{t('assetLibrary.totalCount', { count })}
					</span>
				)}
			</div>
			<div className="min-h-0 flex-1 overflow-y-auto p-4 pt-3">{children}</div>
		</div>
	)
}
