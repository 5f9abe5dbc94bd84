import { useEffect } from 'react'
import { type CanvasNode, cn } from '#shared'
import { recordOf } from '#vendors'
import { useLocale } from '../../core/locale'
import { followRunners, runnerOf, useRunners } from '../models'

/** Tells the user before the order if the vendor only makes songs without singing. */
export function SongNote({ node, className }: { node: CanvasNode; className?: string }) {
	const { t } = useLocale()
	useEffect(() => followRunners('text-to-music'), [])
	const type = useRunners((runners) => runnerOf(node, 'text-to-music', runners).type)
	if (recordOf(type).songs !== 'instrumental') return null
	return (
		<span className={cn('whitespace-nowrap px-2 text-muted-foreground text-xs', className)}>
			{t('music.instrumental')}
		</span>
	)
}
