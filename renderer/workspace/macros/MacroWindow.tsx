import { Search, SearchX, Upload, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { errorText } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { useLocale } from '../../app/locale'
import { parseJson } from '../../app/pageStorage'
import { closeOnEscape, closeRoleWindow } from '../../app/windows/closeRoleWindow'
import { useSharedBoard } from '../../app/windows/useSharedBoard'
import { MACRO_CATEGORIES, type MacroTemplate, readMacro } from '../../canvas/macros/macroTemplate'
import { pickFile } from '../../nodes/assets/pickFile'
import { Badge, Button, Chip, EmptyState, IconButton, Input, toast } from '../../ui'
import { BUILTIN_MACROS } from './builtinMacros'
import { MacroCard } from './MacroCard'
import { deleteOwnMacro, saveOwnMacro, useOwnMacros } from './macroStore'
import { macroIn, matchesMacro } from './macroTexts'
import { placeMacro } from './placeMacro'

const ALL = 'All'
const OWN = 'Custom'
const FILTERS = [ALL, ...MACRO_CATEGORIES.slice(1), OWN]

const fits = ({ category, builtIn }: MacroTemplate, filter: string): boolean =>
	filter === ALL || (filter === OWN ? !builtIn : category === filter)

/** The templates that can be put on the canvas: the app's, and those that people have saved or brought along. */
export function MacroWindow() {
	const { t, locale } = useLocale()
	const { commit } = useSharedBoard()
	const own = useOwnMacros()
	const [filter, setFilter] = useState(ALL)
	const [query, setQuery] = useState('')
	const [insertedId, setInsertedId] = useState<string>()
	useEffect(() => {
		document.title = `Vellora · ${t('macroTemplate.title')}`
	}, [t])
	useEffect(closeOnEscape, [])

	const all = [...BUILTIN_MACROS, ...own]
	const found = all.filter((macro) => fits(macro, filter) && matchesMacro(macro, query))

	const insert = async (macro: MacroTemplate) => {
		setInsertedId(macro.id)
		let shownId: string | undefined
		const isSaved = await commit((board) => {
			const added = placeMacro(macro, board)
			shownId = added.shownId
			return added.board
		})
		if (isSaved) {
			if (shownId) await ipcClient.canvas.focusNode.invoke({ nodeId: shownId }).catch(() => {})
			closeRoleWindow()
		} else setInsertedId(undefined)
	}
	const remove = (macro: MacroTemplate) => {
		deleteOwnMacro(macro.id)
		toast(t('macroTemplate.deleted.toast', { name: macro.name }))
	}
	const importFile = async () => {
		const file = await pickFile('.json')
		if (!file) return
		try {
			const brought = readMacro(parseJson(await file.text()))
			if (!brought) throw new Error(t('macroTemplate.import.error.invalidJson'))
			const now = Date.now()
			const name = brought.name || file.name.replace(/\.json$/i, '')
			const macro = { ...brought, name, id: `macro-imported-${now}`, builtIn: false, createdAt: now }
			saveOwnMacro(macro)
			setFilter(ALL)
			setQuery('')
			toast(t('macroTemplate.imported.toast', { name: macro.name }), 'success')
		} catch (error) {
			toast(t('macroTemplate.import.error.other', { message: errorText(error) }), 'error')
		}
	}
	return (
		<div className="flex h-full flex-col">
			<header className="grid gap-3 border-b px-5 pt-4 pb-3.5">
				<div className="flex items-center gap-2">
					<h1 className="font-semibold text-xl tracking-tight">{t('macroTemplate.title')}</h1>
					<Badge className="max-sm:hidden">{t('macroTemplate.badge')}</Badge>
					<Button
						className="ml-auto"
						data-tooltip={t('macroTemplate.import.tooltip')}
						onClick={() => void importFile()}
					>
						<Upload />
						{t('macroTemplate.import.button')}
					</Button>
					<IconButton label={t('common.close')} shortcut="Esc" onClick={closeRoleWindow}>
						<X />
					</IconButton>
				</div>
				<div className="flex items-center gap-6">
					<p className="text-pretty text-muted-foreground max-sm:hidden">{t('macroTemplate.subtitle')}</p>
					<Input
						icon={<Search />}
						value={query}
						placeholder={t('macroTemplate.search.placeholder')}
						aria-label={t('macroTemplate.search.placeholder')}
						onChange={(event) => setQuery(event.target.value)}
						className="ml-auto max-w-60 shrink-0"
					/>
				</div>
				<div className="flex flex-wrap items-center gap-1.5">
					{FILTERS.map((id) => (
						<Chip key={id} pressed={id === filter} onClick={() => setFilter(id)}>
							{id === ALL ? t('macroTemplate.cat.all') : id}
						</Chip>
					))}
				</div>
			</header>
			<main className="min-h-0 flex-1 overflow-y-auto p-5">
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
					<EmptyState
						icon={<SearchX />}
						title={t('macroTemplate.empty.title')}
						detail={t('macroTemplate.empty.note')}
					/>
				)}
			</main>
			<footer className="flex items-center justify-between border-t px-5 py-3 text-muted-foreground">
				{t('macroTemplate.total', { total: all.length, custom: own.length })}
				<Button onClick={closeRoleWindow} className="text-foreground">
					{t('macroTemplate.close')}
				</Button>
			</footer>
		</div>
	)
}
