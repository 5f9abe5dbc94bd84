import { useLocale } from '../../core/locale'
import { toggleCast, useCastLeftOut } from '../castReferences'
import type { ExtractedImage } from '../references'
import { ReferenceTiles } from './ReferenceTiles'

interface CastPickerProps {
	shotId: string
	pictures: readonly ExtractedImage[]
	/** The pictures that the model is given. */
	sent: readonly string[]
}

/** The pictures of who is in the shot and of where that is, which go along unless somebody takes them out. */
export function CastPicker({ shotId, pictures, sent }: CastPickerProps) {
	const { t } = useLocale()
	const leftOut = useCastLeftOut(shotId)
	const lookOf = (url: string, isSent: boolean) => {
		if (leftOut.includes(url)) return { isPressed: false, title: t('storyboard.castAdd') }
		return { isPressed: true, title: t(isSent ? 'storyboard.castLeaveOut' : 'storyboard.referenceLimitReached') }
	}
	return (
		<ReferenceTiles
			heading={t('storyboard.castReferences')}
			pictures={pictures}
			sent={sent}
			lookOf={lookOf}
			onPress={(url) => toggleCast(shotId, url)}
		/>
	)
}
