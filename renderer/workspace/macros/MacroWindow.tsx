/*
 * Lists the user's own macros ahead of the built-in ones, narrowed by a category chip and a search
 * text. Filtering works on the macros as stored; `macroIn` adapts them to the locale only when
 * they go to a card. Inserting commits to the shared board and then closes the window, while
 * deleting and importing change the store behind `useOwnMacros`.
 */
import { Search, SearchX, Upload } from 'lucide-react'
import { useState } from 'react'
import { errorText } from '#shared'
import { MACRO_CATEGORIES, type MacroTemplate } from '../../canvas/macros/macroTemplate'
import { useLocale } from '../../core/locale'
import { closeAndShow, closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { pickFile } from '../../nodes/assets/pickFile'
import { Button, Chip, EmptyState, endToast, Input, toast } from '../../ui'
import { BUILTIN_MACROS } from './builtinMacros'
import { MacroCard } from './MacroCard'
import { deleteOwnMacro, saveOwnMacro, useOwnMacros } from './macroStore'
import { categoryIn, macroIn, matchesMacro } from './macroTexts'
import { placeMacro } from './placeMacro'
import { readMacroFile } from './readMacroFile'

const ALL = 'All'
const OWN = 'Custom'
/**
 * The first entry of `MACRO_CATEGORIES` gets no chip here; macros with that category are still
 * found under `ALL`.
 */
const FILTERS = [ALL, ...MACRO_CATEGORIES.slice(1), OWN]

/**
 * `OWN` looks at `builtIn` and not at the category, so a saved macro in “Storytelling” appears
 * under both chips.
 */
const fits = ({ category, builtIn }: MacroTemplate, filter: string): boolean =>
	filter === ALL || (filter === OWN ? !builtIn : category === filter)

/** Lists the templates of the app, and those that the user has saved or imported. */
export function MacroWindow() {
	const { t, locale } = useLocale()
	const { commit } = useSharedBoard()
	const own = useOwnMacros()
	const [filter, setFilter] = useState(ALL)
	const [query, setQuery] = useState('')
	const [insertedId, setInsertedId] = useState<string>()

	const all = [...own, ...BUILTIN_MACROS]
	const found = all.filter((macro) => fits(macro, filter) && matchesMacro(macro, query))

	const insert = async (macro: MacroTemplate) => {
		setInsertedId(macro.id)
		// `commit` only tells whether it saved, so the callback hands the new ids out through this
		// variable. They are assigned and not appended, so they belong to the latest run.
		let addedIds: string[] = []
		const isSaved = await commit((board) => {
			const added = placeMacro(macro, board)
			addedIds = added.addedIds
			return added.board
		})
		if (isSaved) await closeAndShow(...addedIds)
		else setInsertedId(undefined)
	}
	const remove = (macro: MacroTemplate) => {
		// Deletes without asking, because the toast offers a way back. `undo` still holds the
		// whole macro and saves it under its old id.
		deleteOwnMacro(macro.id)
		const undo = () => {
			saveOwnMacro(macro)
			endToast(macro.id)
		}
		const action = (
			<Button size="sm" onClick={undo}>
				{t('common.undo')}
			</Button>
		)
		// Using the macro's id for the toast lets `undo` end exactly this one.
		toast(t('macroTemplate.deleted.toast', { name: macro.name }), 'info', { id: macro.id, action })
	}
	const importFile = async () => {
		const file = await pickFile('.json')
		if (!file) return
		try {
			const brought = readMacroFile(await file.text())
			// Thrown inside the `try`, so an unreadable template ends in the same toast as a
			// failed read or save.
			if (!brought) throw new Error(t('macroTemplate.import.error.invalidJson'))
			const now = Date.now()
			// A template without a name takes that of its file: “Storm.JSON” becomes “Storm”.
			const name = brought.name || file.name.replace(/\.json$/i, '')
			// The spread comes first, so `id`, `builtIn` and `createdAt` from the file are
			// overridden. The import thus counts as the user's own and can be deleted.
			const macro = { ...brought, name, id: `macro-imported-${now}`, builtIn: false, createdAt: now }
			saveOwnMacro(macro)
			// Both are cleared so that the new macro is in view whatever was filtered before.
			setFilter(ALL)
			setQuery('')
			toast(t('macroTemplate.imported.toast', { name: macro.name }), 'success')
		} catch (error) {
			toast(t('macroTemplate.import.error.other', { message: errorText(error) }), 'error')
		}
	}
	return (
		<ToolWindow
			title={t('macroTemplate.title')}
			badge={t('macroTemplate.badge')}
			subtitle={t('macroTemplate.subtitle')}
			actions={
				<Button data-tooltip={t('macroTemplate.import.tooltip')} onClick={() => void importFile()}>
					<Upload />
					{t('macroTemplate.import.button')}
				</Button>
			}
			tools={
				<div className="flex flex-wrap items-center gap-1.5">
					{FILTERS.map((id) => (
						<Chip key={id} pressed={id === filter} onClick={() => setFilter(id)}>
							{id === ALL ? t('macroTemplate.cat.all') : categoryIn(locale, id)}
						</Chip>
					))}
					<Input
						icon={<Search />}
						value={query}
						placeholder={t('macroTemplate.search.placeholder')}
						aria-label={t('macroTemplate.search.placeholder')}
						onChange={(event) => setQuery(event.target.value)}
						className="ml-auto min-w-40 max-w-60 flex-1"
					/>
				</div>
			}
			footer={
				<>
					<span className="mr-auto text-muted-foreground">
						{t('macroTemplate.total', { total: all.length, custom: own.length })}
					</span>
					<Button onClick={closeRoleWindow}>{t('macroTemplate.close')}</Button>
				</>
			}
		>
			{found.length > 0 ? (
				<ul className="grid gap-4 sm:grid-cols-2">
					{found.map((macro) => (
						<MacroCard
							key={macro.id}
							macro={macroIn(locale, macro)}
							isBusy={insertedId === macro.id}
							onInsert={insert}
							onDelete={remove}
						/>
					))}
				</ul>
			) : (
				<EmptyState icon={<SearchX />} title={t('macroTemplate.empty.title')} detail={t('macroTemplate.empty.note')} />
			)}
		</ToolWindow>
	)
}
