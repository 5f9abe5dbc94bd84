import { type CanvasNode, nodeDisplayName } from '#shared'
import { useLocale } from '../../core/locale'
import { unique } from '../nodeFields'

interface SourceNamesProps {
	text: 'sources.atWork' | 'sources.empty' | 'sources.outdated'
	sources: readonly CanvasNode[]
}

/** Which of the wired nodes will not bring what people may count on: said before anybody presses. */
export function SourceNames({ text, sources }: SourceNamesProps) {
	const { t } = useLocale()
	if (sources.length === 0) return null
	const all = sources.map(nodeDisplayName)
	// Until people name them, all nodes of a kind are called the same.
	const names = unique(all).map((name) => {
		const count = all.filter((other) => other === name).length
		return count > 1 ? `${name} ×${count}` : name
	})
	return <p className="text-muted-foreground text-xs">{t(text, { names: names.join(t('node.publish.and')) })}</p>
}
