import { RotateCw } from 'lucide-react'
import { knownName, useLocale } from '../../core/locale'
import { Button, type ButtonProps } from '../../ui'
import { retryRun } from '../generation/runs'
import { putInSuccessor, type Successor } from '../generation/successor'

interface SuccessorButtonProps extends Pick<ButtonProps, 'size' | 'className'> {
	nodeId: string
	successor: Successor
	/** Starts the request in the same way as the node's own button. */
	retry?(): void
}

/** Starts the node's generation again with another model, because the vendor or the user has removed the old one. */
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
