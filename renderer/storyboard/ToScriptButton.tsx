import { useLocale } from '../core/locale'
import { Button } from '../ui'
import { changeStoryNode } from './changeStoryNode'

/** A button in empty stages. It leads to the script stage, where their content comes from. */
export function ToScriptButton({ nodeId }: { nodeId: string }) {
	const { t } = useLocale()
	return <Button onClick={() => changeStoryNode(nodeId, { stage: 'script' })}>{t('scriptNode.stage.script')}</Button>
}
