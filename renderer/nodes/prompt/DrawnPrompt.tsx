import { memo } from 'react'
import { cn } from '#shared'
import type { NamedReference } from '../references/upstreamAssets'
import { ASSET_KIND_LOOKS } from './assetKindLooks'
import { splitMentionSegments } from './mentions'

interface DrawnPromptProps {
	text: string
	references: readonly NamedReference[]
}

/**
 * Draws the prompt with coloured mentions, under a text area with transparent text. While an input method composes
 * characters, the text area's own text is shown instead. Both have to break their lines at the same places.
 */
export const DrawnPrompt = memo(({ text, references }: DrawnPromptProps) => (
	<div
		aria-hidden
		className="col-start-1 row-start-1 min-w-0 whitespace-break-spaces break-words group-data-composing/prompt:text-transparent"
	>
		{splitMentionSegments(text, references).map(({ text, kind }, index) =>
			kind ? <Mention key={index} text={text} {...ASSET_KIND_LOOKS[kind]} /> : text,
		)}
		{/* Without this character, a line break at the end of the text would add no line. */}
		{'\u200b'}
	</div>
))

const Mention = ({ text, ink, tint }: { text: string; ink: string; tint: string }) => (
	// A stroke makes the mention bolder but no wider, so the lines still break as in the text area.
	<span
		className={cn('rounded-xs [-webkit-text-stroke:0.35px] group-data-composing/prompt:text-transparent', ink, tint)}
	>
		{text}
	</span>
)
