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
 * The text in colours. It lies under the text area, whose own text can't be seen except while characters are being
 * composed; both must break their lines alike.
 */
export const DrawnPrompt = memo(({ text, references }: DrawnPromptProps) => (
	<div
		aria-hidden
		className="col-start-1 row-start-1 min-w-0 whitespace-break-spaces break-words group-data-composing/prompt:text-transparent"
	>
		{splitMentionSegments(text, references).map(({ text, kind }, index) =>
			kind ? <Mention key={index} text={text} {...ASSET_KIND_LOOKS[kind]} /> : text,
		)}
		{/* A line break at the end makes a line too. */}
		{'\u200b'}
	</div>
))

const Mention = ({ text, ink, tint }: { text: string; ink: string; tint: string }) => (
	// A stroke makes it bolder, but no wider.
	<span
		className={cn('rounded-xs [-webkit-text-stroke:0.35px] group-data-composing/prompt:text-transparent', ink, tint)}
	>
		{text}
	</span>
)
