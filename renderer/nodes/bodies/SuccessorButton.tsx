import { RotateCw } from 'lucide-react'
import { knownName, useLocale } from '../../core/locale'
import { Button, type ButtonProps } from '../../ui'
import { retryRun } from '../generation/runs'
import { putInSuccessor, type Successor } from '../generation/successor'

interface SuccessorButtonProps extends Pick<ButtonProps, 'size' | 'className'> {
	nodeId: string
	successor: Successor
	/** As the node's own button does. */
	retry?(): void
}

/** Runs the node's last request again, with the model that takes the place of the one that is gone. */
export function SuccessorButton({
	nodeId,
	successor,
	retry = () => void retryRun(nodeId),
	...props
}: SuccessorButtonProps) {
	const { t } = useLocale()
	const text = t('node.overlay.useSuccessor', { model: knownName(successor.modelId) })
	const tryWithIt = () => {
		putInSuccessor(nodeId, successor)
		retry()
	}
	return (
		<Button {...props} look="primary" data-tooltip={text} onClick={tryWithIt}>
			<RotateCw />
			<span className="truncate">{text}</span>
		</Button>
	)
}
