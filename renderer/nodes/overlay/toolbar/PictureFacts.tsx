import { useEffect, useState } from 'react'
import { useLocale } from '../../../core/locale'
import { FactLine } from './InfoButton'

/** The size of the picture that a node shows. The node's settings are for its next picture. */
export function PictureFacts({ url }: { url: string }) {
	const { t } = useLocale()
	const [size, setSize] = useState('…')
	useEffect(() => {
		const picture = new Image()
		picture.onload = () => setSize(`${picture.naturalWidth} × ${picture.naturalHeight}`)
		picture.src = url
		return () => {
			picture.onload = null
		}
	}, [url])
	return <FactLine name={t('node.overlay.video.info.size')} value={size} />
}
