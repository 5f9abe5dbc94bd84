import { Palette, SearchX } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { create } from 'zustand'
import { translateReason, useLocale } from '../../core/locale'
import { Button, Chip, EmptyState, ErrorLine, Spinner } from '../../ui'
import type { LibraryTabProps } from './LibraryTabs'
import { StyleGrid } from './StyleGrid'
import { matchesStyle, styleCategoryLabel } from './styleTexts'
import { followStyles, useStyles } from './useStyles'

const ALL = 'all'
const usePlaza = create(() => ({ category: ALL }))
const pickCategory = (category: string) => usePlaza.setState({ category })

/** Every style, by category. */
export function StylePlaza({ isShown, query, onClearQuery }: LibraryTabProps) {
	const { t, locale } = useLocale()
	const { category } = usePlaza()
	const { styles = [] } = useStyles()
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
	const own = useStyles().styles?.filter((style) => !style.builtin) ?? []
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
	count: number
	children: ReactNode
}

function StyleTab({ isShown, above, count, children }: StyleTabProps) {
	const { t, locale } = useLocale()
	useEffect(() => (isShown ? followStyles() : undefined), [isShown])
	const { styles, error } = useStyles()
	if (!styles) {
		return error ? (
			<ErrorLine className="p-5">{t('assetLibrary.loadFailed', { error: translateReason(error, locale) })}</ErrorLine>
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
