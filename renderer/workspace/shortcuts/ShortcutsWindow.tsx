/*
 * Lists commands with their current keys, narrowed by category and search text, and lets the user
 * record new keys in one row at a time. `recorded` names the row that shows a `Recorder` in place
 * of its keys. The `Recorder` keeps the pressed keys to itself and passes them to `recordKeys`
 * only on saving, so cancelling just removes it.
 */
import { Check, Pencil, Search, SearchX, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { formatShortcut, keyEventToAccelerator } from '../../canvas/shortcuts/accelerator'
import { followCommandKeys, recordKeys, resetKeys, useCommandKeys } from '../../canvas/workspace/commandKeys'
import { type Locale, translateFor, useLocale } from '../../core/locale'
import { closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { Badge, Button, Card, Chip, EmptyState, IconButton, Input, Kbd } from '../../ui'
import { CATEGORIES, type Category, SHORTCUTS, type ShortcutName } from './shortcutList'

/** The keys of the canvas, and where people record their own. */
export function ShortcutsWindow() {
	const { t, locale } = useLocale()
	const keys = useCommandKeys()
	const [category, setCategory] = useState<Category>('All')
	const [query, setQuery] = useState('')
	// Holds a single name, so editing another row ends the recording in the first one without
	// saving it.
	const [recorded, setRecorded] = useState<ShortcutName>()
	useEffect(followCommandKeys, [])

	const nameIn = (language: Locale, name: ShortcutName) =>
		translateFor(language, `shortcuts.name.${name}`, { key: formatShortcut(keys[name]) })
	// Shared keys are only pointed out, not prevented: if two commands have the same keys, each
	// row names the other.
	const sharersOf = (name: ShortcutName) =>
		SHORTCUTS.flatMap(([other]) => (other !== name && keys[other] === keys[name] ? nameIn(locale, other) : []))
	const wanted = query.toLowerCase()
	// A command has to match both the category and the text. The English name is searched in every
	// language, and so are the stored keys. An empty query matches everything, because each text
	// includes ''.
	const found = SHORTCUTS.filter(([name, ofCategory]) => {
		const texts = [nameIn(locale, name), nameIn('en-US', name), keys[name]]
		return (category === 'All' || category === ofCategory) && texts.some((text) => text.toLowerCase().includes(wanted))
	})
	return (
		<ToolWindow
			title={t('shortcuts.title')}
			badge={String(found.length)}
			tools={
				<div className="flex flex-wrap items-center gap-1.5">
					{Object.entries(CATEGORIES).map(([id, label]) => (
						<Chip key={id} pressed={id === category} onClick={() => setCategory(id as Category)}>
							{t(label)}
						</Chip>
					))}
					<Input
						icon={<Search />}
						value={query}
						placeholder={t('shortcuts.search.placeholder')}
						aria-label={t('shortcuts.search.placeholder')}
						onChange={(event) => setQuery(event.target.value)}
						className="ml-auto max-w-60 max-sm:max-w-none"
					/>
				</div>
			}
			footer={
				<>
					<Button onClick={resetKeys}>{t('shortcuts.reset')}</Button>
					<Button onClick={closeRoleWindow} className="ml-auto">
						{t('shortcuts.done')}
					</Button>
				</>
			}
		>
			{found.length > 0 ? (
				<Card className="divide-y">
					{found.map(([name, ofCategory]) => (
						<div key={name} className="flex min-h-12 items-center gap-2 px-4 py-1.5">
							<span className="font-medium">{nameIn(locale, name)}</span>
							{category === 'All' && <Badge>{t(CATEGORIES[ofCategory])}</Badge>}
							{sharersOf(name).length > 0 && (
								<span className="text-warning-ink text-xs">
									{t('shortcuts.shared', { names: sharersOf(name).join(', ') })}
								</span>
							)}
							<span className="ml-auto flex items-center gap-1.5">
								{name === recorded ? (
									<Recorder name={name} onEnd={() => setRecorded(undefined)} />
								) : (
									<>
										<Kbd className="h-6 px-2">{formatShortcut(keys[name])}</Kbd>
										<IconButton
											label={t('shortcuts.edit')}
											aria-description={nameIn(locale, name)}
											onClick={() => setRecorded(name)}
										>
											<Pencil />
										</IconButton>
									</>
								)}
							</span>
						</div>
					))}
				</Card>
			) : (
				<EmptyState icon={<SearchX />} title={t('shortcuts.empty')} />
			)}
		</ToolWindow>
	)
}

/** Records the keys that the user presses. Tab still moves the focus, and Enter and Space still press buttons. */
function Recorder({ name, onEnd }: { name: ShortcutName; onEnd(): void }) {
	const { t } = useLocale()
	// Starts with the keys in use, read once without following later changes. Saving is disabled
	// while `isUnfinished` matches this text, as it does for '' and 'Ctrl+Shift' but not for
	// 'Ctrl+K'.
	const [pressed, setPressed] = useState(() => useCommandKeys.getState()[name])
	const cap = useRef<HTMLSpanElement>(null)
	useEffect(() => {
		// The edit button that had the focus is gone now. With the focus on the cap and not on a
		// button, Enter and Space can be recorded as well.
		cap.current?.focus()
		const onKeyDown = (event: KeyboardEvent) => {
			const isOnButton = event.target instanceof HTMLButtonElement
			// Returning before `preventDefault` leaves these keys to the browser. Tab is therefore
			// not recorded even together with Ctrl, nor is Enter while a button has the focus.
			if (event.key === 'Tab' || (isOnButton && ['Enter', ' '].includes(event.key))) return
			event.preventDefault()
			// The listener captures on `window`, so it runs before those of the elements below,
			// and stopping here keeps the keys from them while recording.
			event.stopPropagation()
			// If the event gives no keys, the ones from before stay.
			setPressed((before) => keyEventToAccelerator(event) || before)
		}
		window.addEventListener('keydown', onKeyDown, { capture: true })
		// `capture` has to be the same as when adding, or the listener would stay.
		return () => window.removeEventListener('keydown', onKeyDown, { capture: true })
	}, [])

	const end = ({ currentTarget }: { currentTarget: Element }) => {
		// The row is looked up first, because `onEnd` removes the pressed button. The surrounding
		// span stays, and by the next frame its first button should be the edit button, which gets
		// the focus back.
		const row = currentTarget.parentElement
		onEnd()
		requestAnimationFrame(() => row?.querySelector('button')?.focus())
	}
	return (
		<>
			<span ref={cap} role="status" tabIndex={-1} className="flex rounded-md">
				<Kbd className="h-6 animate-pulse bg-primary/15 px-2 text-primary-ink">
					{formatShortcut(pressed) || t('shortcuts.record.placeholder')}
				</Kbd>
			</span>
			<IconButton
				label={t('shortcuts.record.save')}
				disabled={isUnfinished(pressed)}
				onClick={(press) => {
					recordKeys({ [name]: pressed })
					end(press)
				}}
			>
				<Check />
			</IconButton>
			<IconButton label={t('shortcuts.record.cancel')} onClick={end}>
				<X />
			</IconButton>
		</>
	)
}

/** Whether nothing but Ctrl, Alt or Shift was pressed so far. These are no shortcut, because many others begin so. */
const isUnfinished = (pressed: string): boolean => /^(?:(?:Ctrl|Alt|Shift)(?:\+|$))*$/.test(pressed)
