/*
 * Offers buttons that change Markdown text, and controls for a node's font size and background
 * colour. A press on a tool takes the text and selection from the field on screen, or the bare
 * text if there is no field, runs the tool's edit on it and hands the result back. The toolbar
 * stores nothing: text, size and colour come in through the props, and changes leave through
 * callbacks.
 */
import { Code, Image, Link, List, ListOrdered, Minus, PaintBucket, Quote } from 'lucide-react'
import type { ReactNode } from 'react'
import { type TextKey, useLocale } from '../../core/locale'
import { IconButton, ToolbarDivider } from '../../ui'
import { ColorPopover } from '../overlay/toolbar/ColorPopover'
import {
	insertDivider,
	insertImage,
	insertLink,
	type MarkdownEdit,
	numberLines,
	stripHeadings,
	toggleHeading,
	toggleLinePrefix,
	wrapMarkdownSelection,
} from './markdownEdits'
import { replaceText } from './replaceText'

/**
 * Each inner list is drawn as a group with a divider behind it. The label of a group's first tool
 * is also the group's React key, so a group must not be empty. The edits are built once, when the
 * module loads, and are shared by all toolbars, so they must not remember anything between
 * presses.
 */
const TOOLS: [label: TextKey, face: ReactNode, edit: MarkdownEdit][][] = [
	[
		['textToolbar.h1', 'H1', toggleHeading(1)],
		['textToolbar.h2', 'H2', toggleHeading(2)],
		['textToolbar.h3', 'H3', toggleHeading(3)],
		['textToolbar.paragraph', '¶', stripHeadings],
	],
	[
		['textToolbar.bold', <b key="b">B</b>, wrapMarkdownSelection('**')],
		['textToolbar.italic', <i key="i">I</i>, wrapMarkdownSelection('*')],
		['textToolbar.code', <Code key="code" />, wrapMarkdownSelection('`')],
		['textToolbar.quote', <Quote key="quote" />, toggleLinePrefix('> ')],
	],
	[
		['textToolbar.ul', <List key="ul" />, toggleLinePrefix('- ')],
		['textToolbar.ol', <ListOrdered key="ol" />, numberLines],
		['textToolbar.link', <Link key="link" />, insertLink],
		['textToolbar.image', <Image key="image" />, insertImage],
		['textToolbar.divider', <Minus key="divider" />, insertDivider],
	],
]

/**
 * In the order in which the button steps through them.
 */
const TEXT_FONT_SIZES = [11, 12, 14, 16, 20]

/**
 * Goes round the list: 12 is at index 1 and gives 14, while 20 is at index 4 and gives (4 + 1) % 5
 * = 0, so 11. A size that isn't listed, such as 13, has index -1 and also leads to 11.
 */
function nextFontSize(size: number): number {
	return TEXT_FONT_SIZES[(TEXT_FONT_SIZES.indexOf(size) + 1) % TEXT_FONT_SIZES.length]!
}

/**
 * The first entry has no colour, so its value is undefined. Picking it is meant to take the node's
 * own colour away, which is why `onBgColor` accepts undefined.
 */
const TEXT_BG_COLORS: [label: TextKey, color?: string][] = [
	['textToolbar.color.default'],
	['textToolbar.color.amber', '#3a2f14'],
	['textToolbar.color.teal', '#123531'],
	['textToolbar.color.indigo', '#1a2547'],
	['textToolbar.color.violet', '#2c1a3d'],
	['textToolbar.color.crimson', '#3a1a1f'],
]

interface MarkdownToolbarProps {
	/** The field that shows the text, while one is on screen. */
	getTextArea(): HTMLTextAreaElement | null
	/** The text to format while there is no such field. */
	getText(): string
	/** Called after every change. The field on screen, if there is one, already has the new text. */
	onChange?(text: string): void
	fontSize: number
	onFontSize(size: number): void
	bgColor?: string
	onBgColor(color: string | undefined): void
}

/** Formats what is selected in a text field, which keeps the keyboard's focus. */
export function MarkdownToolbar(props: MarkdownToolbarProps) {
	const { getTextArea, getText, onChange, fontSize, onFontSize, bgColor, onBgColor } = props
	const { t } = useLocale()

	// Runs one edit. The field is looked up at each press, because it can come and go between
	// renders.
	const apply = (edit: MarkdownEdit) => {
		const area = getTextArea()
		const text = getText()
		// The field's own text is preferred, as the selection's offsets refer to it. Without a
		// field the edit works at the end: for "abc", start and end are both 3.
		const after = edit(
			area
				? { text: area.value, start: area.selectionStart, end: area.selectionEnd }
				: { text, start: text.length, end: text.length },
		)
		// The field is changed before `onChange` is called, because callers may rely on it already
		// having the new text.
		if (area) replaceText(area, after)
		onChange?.(after.text)
		if (area) return
		// The change may have opened a field.
		requestAnimationFrame(() => {
			// Looked up again one frame later, when a field opened by the change can be on the
			// page. If there still is none, nothing happens. Otherwise the caret goes where the
			// edit left it.
			const opened = getTextArea()
			opened?.focus({ preventScroll: true })
			opened?.setSelectionRange(after.start, after.end)
		})
	}

	return (
		// biome-ignore lint/a11y/noStaticElementInteractions: a press moves no focus, all else is up to the buttons
		<div className="flex items-center gap-0.5" onMouseDown={(event) => event.preventDefault()}>
			{TOOLS.map((group) => (
				<div key={group[0]![0]} className="flex items-center">
					{group.map(([label, face, edit]) => (
						<IconButton key={label} label={t(label)} className="text-sm" onClick={() => apply(edit)}>
							{face}
						</IconButton>
					))}
					<ToolbarDivider />
				</div>
			))}
			<IconButton
				label={t('textToolbar.fontSize')}
				className="text-sm tabular-nums"
				onClick={() => onFontSize(nextFontSize(fontSize))}
			>
				{fontSize}
			</IconButton>
			<ColorPopover
				trigger={
					<IconButton label={t('textToolbar.bgColor')}>
						<PaintBucket />
					</IconButton>
				}
				colors={TEXT_BG_COLORS.map(([label, color]) => [t(label), color])}
				current={bgColor}
				onPick={onBgColor}
				onOpenAutoFocus={(event) => getTextArea() && event.preventDefault()}
				onCloseAutoFocus={(event) => {
					// When the colours close, the focus returns to the text instead of the button
					// that opened them. Without a field, the popover's usual behaviour is kept.
					const area = getTextArea()
					if (!area) return
					event.preventDefault()
					area.focus({ preventScroll: true })
				}}
			/>
		</div>
	)
}
