/*
 * Shows a search dialog over the nodes of the board, the commands and the plugins' commands, and
 * runs the entry that is picked. The typed text narrows the entries to `found`, and the marked row
 * is derived from that list at each render. Arrow keys and pointer movement both set the same
 * marked id, while Enter and a click both end in `run`. The dialog's contents are mounted only
 * while the workspace store says that the palette is open, so each opening starts with an empty
 * query and no stored mark.
 */
import { CornerDownLeft, Search, SearchX, X } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, useMemo, useState } from 'react'
import { cn } from '#shared'
import { formatShortcut } from '../../canvas/shortcuts/accelerator'
import { useCanvas } from '../../canvas/store'
import { closePalette } from '../../canvas/workspace/actions/openPanels'
import { useCommandKeys, useKeyOf } from '../../canvas/workspace/commandKeys'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { pluginUiRegistry, usePluginUi } from '../../contributions/registries/pluginUiRegistry'
import { useLocale } from '../../core/locale'
import { Dialog, DialogContent, DialogTitle, EmptyState, GridInSight, IconButton, Kbd } from '../../ui'
import { commandEntries, findEntries, nodeEntries, type PaletteEntry, pluginEntries } from './paletteEntries'

/**
 * The field refers to the list by this id, and to the marked row by the same id with `-marked`
 * added.
 */
const LIST_ID = 'palette-entries'
/**
 * The list's maximum height of 414px in the class below is nine of these rows, so change both
 * together.
 */
const ROW_PX = 46

/** Finds commands and nodes by their texts. While the palette is closed, it doesn't follow the board. */
export const CommandPalette = () => (useWorkspace((workspace) => workspace.isPaletteOpen) ? <Palette /> : null)

function Palette() {
	const locale = useLocale()
	const { t } = locale
	const nodes = useCanvas((canvas) => canvas.nodes)
	const layers = useCanvas((canvas) => canvas.layers)
	const [query, setQuery] = useState('')
	const [markedId, setMarkedId] = useState<string>()

	// The list of plugin commands comes from a registry outside React. This number serves as the
	// dependency that makes `commands` read it again.
	const offered = usePluginUi().revision()
	// biome-ignore lint/correctness/useExhaustiveDependencies: plugins come and go while the palette is open
	const commands = useMemo(
		() => [...commandEntries(locale), ...pluginEntries(pluginUiRegistry.listCommands(), locale)],
		[locale, offered],
	)
	// Kept apart from `commands`, so that a change on the board rebuilds the node entries but not
	// those of the commands.
	const entries = useMemo(
		() => [...nodeEntries({ nodes, layers }, locale), ...commands],
		[nodes, layers, commands, locale],
	)
	const found = useMemo(() => findEntries(entries, query), [entries, query])
	// The marked entry is stored by its id, because other nodes may be added or deleted meanwhile.
	const marked = Math.max(0, markedId === undefined ? 0 : found.findIndex(({ id }) => id === markedId))

	// Forgetting the mark puts it on the first of the new results.
	const search = (typed: string) => {
		setQuery(typed)
		setMarkedId(undefined)
	}
	// Closes first, so the palette is gone even if the entry throws.
	const run = (entry: PaletteEntry) => {
		closePalette()
		entry.run()
	}
	// Wraps around at both ends. With three entries, going down from the last gives 3 % 3 = 0, and
	// going up from the first gives -1, which `at` counts from the end. With none, the index is
	// NaN, `at` finds nothing and the mark stays unset.
	const mark = (index: number) => setMarkedId(found.at(index % found.length)?.id)
	// Built at each render, so the actions see the current `marked` and `found`.
	const keys: Record<string, () => void> = {
		ArrowDown: () => mark(marked + 1),
		ArrowUp: () => mark(marked - 1),
		Enter: () => found[marked] && run(found[marked]),
	}
	const onKeyDown = (event: KeyboardEvent) => {
		const act = keys[event.key]
		// While Chinese is composed, these keys pick characters.
		if (!act || event.nativeEvent.isComposing) return
		// Otherwise the arrow keys would also move the text cursor in the field.
		event.preventDefault()
		act()
	}
	// `open` is constant because closing works through the store: `closePalette` ends the mounting
	// of this component.
	return (
		<Dialog open onOpenChange={closePalette}>
			<DialogContent
				showCloseButton={false}
				aria-describedby={undefined}
				className="surface-floating top-[12%] translate-y-0 gap-0 overflow-hidden p-0 sm:max-w-[620px]"
			>
				<DialogTitle className="sr-only">{t('commandPalette.search.placeholder')}</DialogTitle>
				<div className="flex h-12 shrink-0 items-center gap-2.5 border-b px-4">
					<Search aria-hidden className="text-muted-foreground" />
					<input
						role="combobox"
						aria-expanded={found.length > 0}
						aria-controls={LIST_ID}
						aria-activedescendant={found.length > 0 ? `${LIST_ID}-marked` : undefined}
						aria-label={t('commandPalette.search.placeholder')}
						placeholder={t('commandPalette.search.placeholder')}
						value={query}
						onChange={(event) => search(event.target.value)}
						onKeyDown={onKeyDown}
						className="min-w-0 flex-1 bg-transparent text-base outline-none"
					/>
					{query && (
						<IconButton
							size="sm"
							tabIndex={-1}
							label={t('common.clear')}
							// Keeps the focus in the field.
							onMouseDown={(event) => event.preventDefault()}
							onClick={() => search('')}
						>
							<X />
						</IconButton>
					)}
					<Kbd>ESC</Kbd>
				</div>
				{found.length > 0 && (
					<GridInSight
						id={LIST_ID}
						label={t('commandPalette.search.placeholder')}
						items={found}
						keyOf={({ id }) => id}
						minColumnWidth={1}
						maxColumns={1}
						rowHeight={() => ROW_PX}
						marked={marked}
						className="my-1.5 max-h-[min(414px,55vh)] px-1.5"
					>
						{(entry, index) => (
							<EntryRow entry={entry} isMarked={index === marked} onMark={() => setMarkedId(entry.id)} onRun={run} />
						)}
					</GridInSight>
				)}
				<div role="status">
					{found.length === 0 && <EmptyState icon={<SearchX />} title={t('commandPalette.empty')} />}
				</div>
				<Footer />
			</DialogContent>
		</Dialog>
	)
}

interface EntryRowProps {
	entry: PaletteEntry
	isMarked: boolean
	/**
	 * Called when the pointer really moves over a row that isn't marked yet.
	 */
	onMark(): void
	/**
	 * Takes the entry, so one function serves all rows.
	 */
	onRun(entry: PaletteEntry): void
}

function EntryRow({ entry, isMarked, onMark, onRun }: EntryRowProps) {
	const { Icon, title, category, subtitle, command } = entry
	// Entries without a command have no key to show. Selecting just this key spares the row from
	// rendering when other keys change.
	const key = useCommandKeys((keys) => command && keys[command])
	// Rows that scroll under a resting pointer get this event too, but aren't marked.
	const onPointerMove = (event: PointerEvent) => (event.movementX || event.movementY) && onMark()
	// Rows are left out of the tab order, since the field handles the keys and names the marked
	// row through `aria-activedescendant`.
	return (
		<button
			type="button"
			tabIndex={-1}
			onPointerMove={isMarked ? undefined : onPointerMove}
			onClick={() => onRun(entry)}
			className={cn(
				'flex size-full items-center gap-3 rounded-md px-2.5 text-left',
				isMarked && 'bg-accent text-accent-foreground',
			)}
		>
			<Icon aria-hidden className="text-muted-foreground" />
			<span className="grid min-w-0 flex-1">
				<span className="truncate font-medium">{title}</span>
				<span className="truncate text-muted-foreground text-xs">{subtitle}</span>
			</span>
			<span className="text-muted-foreground text-xs">{category}</span>
			{key && <Kbd>{formatShortcut(key)}</Kbd>}
			<CornerDownLeft aria-hidden className={cn('text-muted-foreground', !isMarked && 'invisible')} />
		</button>
	)
}

/**
 * The arrows and Enter are written out because `Palette` handles exactly these. The key that opens
 * the palette is looked up by its command instead.
 */
function Footer() {
	const { t } = useLocale()
	return (
		<footer className="flex shrink-0 items-center gap-1.5 border-t px-4 py-2.5 text-muted-foreground text-xs">
			<Kbd>↑</Kbd>
			<Kbd>↓</Kbd>
			{t('commandPalette.footer.nav')}
			<Kbd className="ml-3">↵</Kbd>
			{t('commandPalette.footer.confirm')}
			<Kbd className="ml-auto">{useKeyOf('COMMAND_PALETTE')}</Kbd>
			{t('commandPalette.footer.wakeup')}
		</footer>
	)
}
