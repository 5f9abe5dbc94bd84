import type { CanvasNode } from '#shared'
import { useLocale } from '../../core/locale'
import { countedNames } from './countedNames'
import { sourceName } from './sourceName'

interface SourceNamesProps {
	text: 'sources.atWork' | 'sources.empty' | 'sources.outdated'
	sources: readonly CanvasNode[]
}

/**
 * Names the wired nodes whose files are missing, outdated or still being made, so that the user knows it before
 * ordering.
 */
export function SourceNames({ text, sources }: SourceNamesProps) {
	const { t } = useLocale()
	if (sources.length === 0) return null
	const names = countedNames(sources.map(sourceName)).join(t('node.publish.and'))
	return <p className="text-muted-foreground text-xs">{t(text, { names })}</p>
}
