import { useLocale } from '../core/locale'
import { Button } from '../ui'
import { changeStoryNode } from './changeStoryNode'

/** From an empty stage to the one that fills it. */
export function ToScriptButton({ nodeId }: { nodeId: string }) {
	const { t } = useLocale()
	return <Button onClick={() => changeStoryNode(nodeId, { stage: 'script' })}>{t('scriptNode.stage.script')}</Button>
}
