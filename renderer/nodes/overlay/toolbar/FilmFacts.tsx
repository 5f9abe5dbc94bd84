import { errorText } from '#shared'
import { queryOf, useAnswer } from '../../../core/answers'
import { ipcClient } from '../../../core/ipcClient'
import { useLocale } from '../../../core/locale'
import { ErrorLine } from '../../../ui'
import { formatPlayTime } from '../../sound/playTime'
import { FactLine } from './InfoButton'

/** The length, size and sound of the film that a node shows. The node's settings are for its next film. */
export function FilmFacts({ url }: { url: string }) {
	const { t } = useLocale()
	const { data: film, error } = useAnswer(queryOf(ipcClient.video.facts, { assetUrl: url }))
	if (error) return <ErrorLine className="col-span-2">{errorText(error)}</ErrorLine>
	return (
		<>
			<FactLine name={t('node.overlay.video.info.length')} value={film ? formatPlayTime(film.durationSec) : '…'} />
			<FactLine name={t('node.overlay.video.info.size')} value={film ? `${film.width} × ${film.height}` : '…'} />
			<FactLine
				name={t('node.overlay.video.info.audio')}
				value={film ? t(`node.overlay.video.info.${film.isHeard ? 'heard' : 'silent'}`) : '…'}
			/>
		</>
	)
}
