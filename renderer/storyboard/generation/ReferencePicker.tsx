/*
 * Lets the user pick pictures of a shot as references and shows their order. The slots and picks
 * come from `usePickedSlots`, and a click changes them through `toggleRefSel`, so no state is kept
 * here. Once the limit is reached, the pictures not yet picked are dimmed, while picked ones can
 * still be taken out.
 */
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { FrameImage } from '../FrameImage'
import type { DecoratedShot } from '../production/decorateShots'
import { toggleRefSel } from '../production/shotSlots'
import { referenceOrder } from '../references'
import { usePickedSlots } from './useShotReferences'

interface ReferencePickerProps {
	shot: DecoratedShot
	/** How many pictures the model takes. `null` if that isn't known. */
	cap: number | null
}

/** The shot's own pictures, of which the user picks references for the next one. */
export function ReferencePicker({ shot, cap }: ReferencePickerProps) {
	const { t } = useLocale()
	const { slots, picks } = usePickedSlots(shot)
	if (slots.length === 0) return null
	// Without a known cap the number of slots is the limit. A cap of 0 is kept, and then no
	// picture can be picked.
	const most = cap ?? slots.length
	const isFull = picks.length >= most
	return (
		<section className="space-y-1.5">
			<h4 className="text-muted-foreground text-xs tabular-nums">
				{t('storyboard.referenceCounter', { n: picks.length, cap: cap ?? '—' })}
			</h4>
			<div className="flex flex-wrap gap-1.5">
				{slots.map(({ index, fileId, label }) => {
					const order = referenceOrder(picks, index)
					// With a cap of 3 and three picks, a fourth picture has order 0 and is off,
					// but the picked ones have orders above 0 and stay usable. The button is only
					// marked with `aria-disabled`, so it keeps its tooltip, and the click handler
					// itself has to check `isOff`.
					const isOff = order === 0 && isFull
					const title =
						order > 0
							? t('storyboard.referenceOrderCancel', { n: order })
							: t(isOff ? 'storyboard.referenceLimitReached' : 'storyboard.useAsReference')
					return (
						<button
							key={index}
							type="button"
							aria-label={`${label} · ${title}`}
							aria-pressed={order > 0}
							aria-disabled={isOff}
							data-tooltip={title}
							onClick={() => isOff || toggleRefSel(shot.id, index, most)}
							className={cn(
								'relative size-10 overflow-hidden rounded-sm bg-muted',
								order > 0 && 'ring-2 ring-primary',
								isOff && 'opacity-40',
							)}
						>
							<FrameImage key={fileId} url={fileId!} width={40} alt={label} />
							{order > 0 && (
								<span className="absolute top-0 right-0 min-w-4 rounded-bl-sm bg-primary px-1 text-[11px] text-primary-foreground leading-4">
									{order}
								</span>
							)}
						</button>
					)
				})}
			</div>
		</section>
	)
}
