import { type KeyboardEvent, type Ref, useId, useImperativeHandle, useRef, useState } from 'react'
import { Popover, PopoverAnchor, PopoverContent } from '../../ui'
import type { NamedReference } from '../references/upstreamAssets'
import { DrawnPrompt } from './DrawnPrompt'
import { applyMention, findMentionQuery, type MentionQuery, matchesQuery, type Trigger } from './mentions'
import { type Suggestion, type SuggestionItem, SuggestionList, suggestionId } from './Suggestions'

const MAX_SUGGESTIONS = 8
const LINE_HEIGHT_PX = 22

export interface PromptFieldHandle {
	/** Puts a mention at the caret, in place of one that is being typed. */
	insertMention(name: string, trigger?: Trigger): void
	/** Replaces the whole text; undo in the field brings the old one back. */
	replaceText(text: string): void
	focus(): void
}

export interface PromptFieldProps {
	ref?: Ref<PromptFieldHandle>
	value: string
	onChange(value: string): void
	onSubmit(): void
	/** Offered after "@", and drawn in the colour of their kind. */
	references?: readonly NamedReference[]
	/** Offered after "@" where there are no references. */
	mentionItems?: readonly SuggestionItem[]
	/** Offered after "/". */
	slashCommands?: readonly SuggestionItem[]
	placeholder?: string
	rows?: number
	readOnly?: boolean
	/** The node is still empty, so keys such as Delete are meant for it until the user writes or clicks in the field. */
	isBlank?: boolean
	/** Nothing was typed since the text was sent, so undo and keys such as Ctrl+D still belong to the canvas. */
	isUntouched?: boolean
	/** The user is picking references on the canvas, so the first Escape only ends that. */
	isPicking?: boolean
}

const NOTHING: readonly never[] = []

/** The text that people write to a model. Enter sends it, Shift+Enter breaks the line. */
export function PromptField(props: PromptFieldProps) {
	const { ref, value, onChange, onSubmit, placeholder, rows = 2, readOnly, isBlank, isUntouched, isPicking } = props
	const { references = NOTHING, mentionItems = NOTHING, slashCommands = NOTHING } = props
	const listId = useId()
	const area = useRef<HTMLTextAreaElement>(null)
	const hadFocus = useRef(false)
	const [typed, setTyped] = useState<string>()
	const [isPressed, setPressed] = useState(false)
	// Whether Delete and similar keys belong to the text, and not to the node. Even in an empty field, undo may bring
	// back a deleted text, and a user who has clicked into the field means the text.
	const isWritten = value !== '' || typed === '' || isPressed
	const [isComposing, setComposing] = useState(false)
	const [open, setOpen] = useState<MentionQuery & { trigger: Trigger }>()
	const [active, setActive] = useState(0)

	const offered: Record<Trigger, readonly Suggestion[]> = {
		'@':
			references.length > 0
				? references.map((reference) => ({ trigger: '@', name: reference.name, reference }))
				: mentionItems.map((item) => ({ trigger: '@', ...item })),
		'/': slashCommands.map((item) => ({ trigger: '/', ...item })),
	}
	const matching = open ? offered[open.trigger].filter(({ name }) => matchesQuery(name, open.query)) : []
	// A name that is typed completely needs no suggestions, so that Enter sends the prompt.
	const isWhole = matching.some(({ name }) => name === open?.query)
	const suggestions = isWhole ? [] : matching.slice(0, MAX_SUGGESTIONS)

	const lookForQuery = ({ value, selectionStart }: HTMLTextAreaElement) => {
		const [found] = (['@', '/'] as const)
			.flatMap((trigger) => {
				const query = offered[trigger].length > 0 && findMentionQuery(value, selectionStart, trigger)
				return query ? [{ trigger, ...query }] : []
			})
			.sort((a, b) => b.start - a.start)
		if (found?.trigger !== open?.trigger || found?.query !== open?.query) setActive(0)
		setOpen(found)
	}

	/** Changes the text as typing would, so that the browser's undo covers the change. */
	const type = (start: number, end: number, text: string) => {
		area.current?.focus()
		area.current?.setSelectionRange(start, end)
		const isTyped = document.execCommand('insertText', false, text)
		if (!isTyped) onChange(value.slice(0, start) + text + value.slice(end))
	}
	const insertMention = (name: string, trigger: Trigger = '@') => {
		const caret = hadFocus.current && area.current ? area.current.selectionStart : value.length
		const start = findMentionQuery(value, caret, trigger)?.start ?? caret
		const applied = applyMention(value, start, caret, name, trigger)
		type(start, caret, applied.text.slice(start, applied.caret))
		setOpen(undefined)
	}
	useImperativeHandle(ref, () => ({
		insertMention,
		replaceText: (text) => type(0, value.length, text),
		focus: () => area.current?.focus(),
	}))

	const pickKeys: Record<string, () => void> = {
		ArrowDown: () => setActive((active + 1) % suggestions.length),
		ArrowUp: () => setActive((active - 1 + suggestions.length) % suggestions.length),
		Enter: () => insertMention(suggestions[active]!.name, open?.trigger),
		Tab: () => insertMention(suggestions[active]!.name, open?.trigger),
		Escape: () => setOpen(undefined),
	}
	const onKeyDown = (event: KeyboardEvent) => {
		// While an input method composes characters, these keys belong to its own list.
		if (event.nativeEvent.isComposing) return
		// Escape leaves the field, so that the canvas gets the keys again. An Escape that has closed a popover does nothing
		// else.
		const isLeaving = event.key === 'Escape' && !event.defaultPrevented
		if (isLeaving && suggestions.length === 0 && !isPicking) area.current?.blur()
		const sends = event.key === 'Enter' && !event.shiftKey
		const act = suggestions.length > 0 ? pickKeys[event.key] : sends ? onSubmit : undefined
		if (!act) return
		event.preventDefault()
		event.stopPropagation()
		// Enter that is held down sends only once, even if the first result arrives meanwhile.
		if (act !== onSubmit || !event.repeat) act()
	}

	return (
		<Popover open={suggestions.length > 0} onOpenChange={(isOpen) => isOpen || setOpen(undefined)}>
			<PopoverAnchor asChild>
				<div
					data-composing={isComposing || undefined}
					className="group/prompt grid overflow-y-auto text-base"
					style={{ height: rows * LINE_HEIGHT_PX, lineHeight: `${LINE_HEIGHT_PX}px` }}
				>
					<DrawnPrompt text={value} references={references} />
					<textarea
						ref={area}
						value={value}
						placeholder={placeholder}
						aria-label={placeholder}
						aria-autocomplete="list"
						aria-controls={suggestions.length > 0 ? listId : undefined}
						aria-activedescendant={suggestions.length > 0 ? suggestionId(listId, active) : undefined}
						readOnly={readOnly}
						data-prompt
						data-canvas-keys={isBlank && !isWritten ? 'all' : isUntouched ? 'commands' : undefined}
						onChange={(event) => {
							setTyped(event.target.value)
							onChange(event.target.value)
							if (!isComposing) lookForQuery(event.target)
						}}
						onSelect={(event) => isComposing || lookForQuery(event.currentTarget)}
						onCompositionStart={() => setComposing(true)}
						onCompositionEnd={(event) => {
							setComposing(false)
							lookForQuery(event.currentTarget)
						}}
						onKeyDown={onKeyDown}
						onPointerDown={() => setPressed(true)}
						onFocus={({ target }) => {
							// The first focus puts the caret at the end of the text. After a click, the browser then moves it to the
							// clicked place.
							if (!hadFocus.current) target.setSelectionRange(value.length, value.length)
							hadFocus.current = true
						}}
						onBlur={({ target }) => {
							setOpen(undefined)
							// If only the window has lost the focus, the caret is still in this field.
							if (document.activeElement !== target) setPressed(false)
						}}
						className="col-start-1 row-start-1 size-full min-w-0 resize-none overflow-hidden break-words bg-transparent p-0 text-transparent caret-foreground outline-none group-data-composing/prompt:text-foreground"
					/>
				</div>
			</PopoverAnchor>
			<PopoverContent
				side="top"
				onOpenAutoFocus={(event) => event.preventDefault()}
				onCloseAutoFocus={(event) => event.preventDefault()}
				// The popover gets the key before the field does. If it closed here, the field would find no open list and lose
				// the focus.
				onEscapeKeyDown={(event) => event.preventDefault()}
				className="p-1.5 data-[state=closed]:hidden"
			>
				<SuggestionList
					id={listId}
					suggestions={suggestions}
					active={active}
					onHover={setActive}
					onPick={({ name, trigger }) => insertMention(name, trigger)}
				/>
			</PopoverContent>
		</Popover>
	)
}
