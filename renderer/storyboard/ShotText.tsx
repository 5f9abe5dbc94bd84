/*
 * Shows a shot as text that can be selected, with no controls and no state. The head line has
 * number, type, movement and runtime. Description, dialogue and narration follow, the narration
 * joined into one paragraph.
 */
import { movementLabel, type ParsedShot, secToRuntime, shotTypeLabel } from '#shared'
import { useLocale } from '../app/locale'

/** A shot to read. */
export function ShotText({ shot, index }: { shot: ParsedShot; index: number }) {
	const { t } = useLocale()
	// A dialogue line without a character is shown as its text alone, without the colon.
	const { shotType, movement, durationSec, desc, dialogue, narration } = shot
	return (
		<div className="select-text rounded-md bg-muted/60 px-2.5 py-2">
			<div className="flex gap-2 text-muted-foreground text-xs">
				<span className="font-medium text-foreground">{t('breakdown.shot', { n: index + 1 })}</span>
				{shotTypeLabel(shotType)} · {movementLabel(movement)}
				<span className="ml-auto tabular-nums">{secToRuntime(durationSec)}</span>
			</div>
			<p>{desc}</p>
			{dialogue.map(({ character, text }) => (
				<p key={`${character}${text}`} className="text-muted-foreground">
					{character ? `${character}：${text}` : text}
				</p>
			))}
			{narration.length > 0 && <p className="text-muted-foreground italic">{narration.join(' ')}</p>}
		</div>
	)
}
