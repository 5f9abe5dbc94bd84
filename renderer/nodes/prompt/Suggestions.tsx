/*
 * Renders the list of suggestions for a trigger typed in a prompt, as a listbox whose focus stays
 * in the text field. The list keeps no state: the parent says which index is active and hears of
 * hovering and picking through callbacks. A row supplies the option's role, tooltip and pointer
 * handling, and its content depends on whether the suggestion carries a reference to an asset or
 * just a name.
 */
import { AtSign, Slash } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn, isPendingAsset } from '#shared'
import { useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import type { NamedReference } from '../references/upstreamAssets'
import { ASSET_KIND_LOOKS } from './assetKindLooks'
import type { Trigger } from './mentions'

export interface SuggestionItem {
	name: string
	description?: string
}

/**
 * The optional `undefined` in the second variant lets a plain test of `reference` tell the two
 * apart, without a separate kind field.
 */
export type Suggestion = { trigger: Trigger; name: string } & (
	| { reference: NamedReference }
	| { reference?: undefined; description?: string }
)

interface SuggestionListProps {
	id: string
	suggestions: readonly Suggestion[]
	active: number
	onHover(index: number): void
	onPick(suggestion: Suggestion): void
}

/**
 * Whoever holds the focus must name the active row by the same id that the row has, so both should
 * build it here: list 'menu' and index 2 give 'menu-2'.
 */
export const suggestionId = (listId: string, index: number): string => `${listId}-${index}`

/**
 * Rows are keyed by name, so names must be unique within one list. An `active` outside the list,
 * such as -1, marks no row.
 */
export const SuggestionList = ({ id, suggestions, active, onHover, onPick }: SuggestionListProps) => (
	<div id={id} role="listbox">
		{suggestions.map((suggestion, index) => (
			<Row
				key={suggestion.name}
				id={suggestionId(id, index)}
				suggestion={suggestion}
				isActive={index === active}
				onHover={() => onHover(index)}
				onPick={() => onPick(suggestion)}
			>
				{suggestion.reference ? (
					<RefSuggestionRow reference={suggestion.reference} />
				) : (
					<SuggestionRow {...suggestion} />
				)}
			</Row>
		))}
	</div>
)

interface RowProps {
	id: string
	suggestion: Suggestion
	isActive: boolean
	onHover(): void
	onPick(): void
	children: ReactNode
}

function Row({ id, suggestion: { trigger, name }, isActive, onHover, onPick, children }: RowProps) {
	const { t } = useLocale()
	// Hovering is reported on each movement of the pointer, so `onHover` is called repeatedly with
	// the same index and should be cheap.
	return (
		// biome-ignore lint/a11y/useFocusableInteractive: focus stays in the text, which names the active option
		<div
			id={id}
			role="option"
			aria-selected={isActive}
			data-tooltip={t(trigger === '/' ? 'prompt.menu.run' : 'prompt.menu.reference', { name })}
			onPointerMove={onHover}
			onMouseDown={(event) => {
				// The default action of a mouse press would take the focus out of the text. The
				// pick also happens on the press, so it doesn't wait for a click.
				event.preventDefault()
				onPick()
			}}
			className={cn('flex cursor-default items-center gap-2.5 rounded-md px-2 py-1.5', isActive && 'bg-accent')}
		>
			{children}
		</div>
	)
}

function RefSuggestionRow({ reference: { assetUrl, kind, name } }: { reference: NamedReference }) {
	const { Icon, ink, tint } = ASSET_KIND_LOOKS[kind]
	// An image whose asset is still pending has no thumbnail to load yet, so it gets the icon of
	// its kind, as films and sounds do.
	return (
		<>
			{kind === 'image' && !isPendingAsset(assetUrl) ? (
				<img src={thumbnailUrl(assetUrl, 32)} alt="" className="size-8 rounded-sm object-cover" />
			) : (
				<span className={cn('grid size-8 place-items-center rounded-sm', ink, tint)}>
					<Icon />
				</span>
			)}
			<span className={cn('truncate font-medium', ink)}>{name}</span>
		</>
	)
}

function SuggestionRow({ trigger, name, description }: SuggestionItem & { trigger: Trigger }) {
	const Icon = trigger === '/' ? Slash : AtSign
	// JSX drops the line break between trigger and name, so '/' and 'noir' read '/noir'.
	return (
		<>
			<Icon className="shrink-0 text-muted-foreground" />
			<span className="grid min-w-0">
				<span className="truncate font-medium">
					{trigger}
					{name}
				</span>
				{description && <span className="truncate text-muted-foreground text-xs">{description}</span>}
			</span>
		</>
	)
}
