/*
 * Offers to repeat a node's generation with a successor model, and names that model, who pays for
 * it and the estimated cost before the click. The estimate is made for the node as it would be
 * with the successor, while the node itself stays unchanged until the user clicks. A click first
 * writes the successor into the node and then starts the run.
 */
import { RotateCw } from 'lucide-react'
import { type CanvasNode, cn } from '#shared'
import { formatEstimate } from '../../core/formatDollars'
import { knownName, useLocale } from '../../core/locale'
import { Button, type ButtonProps } from '../../ui'
import { retryRun } from '../generation/runs'
import { pricedWith, putInSuccessor, type Successor } from '../generation/successor'
import { usePayers } from '../models'
import { useCostEstimate } from '../overlay/useCostEstimate'

interface SuccessorButtonProps extends Pick<ButtonProps, 'size' | 'className'> {
	node: CanvasNode
	successor: Successor
	/** Starts the request in the same way as the node's own button. */
	retry?(): void
}

/** Starts the node's generation again with another model, because the vendor or the user has removed the old one. */
export function SuccessorButton({
	node,
	successor,
	retry = () => void retryRun(node.id),
	className,
	...props
}: SuccessorButtonProps) {
	const { t } = useLocale()
	const quote = useCostEstimate(pricedWith(node, successor))
	const payers = usePayers([successor])
	// Without payers, only the model's name remains, with no separator after it.
	const model = [knownName(successor.modelId), ...payers].join(' · ')
	const text = t('node.overlay.useSuccessor', { model })
	// Stays falsy while there is no quote, if the quote has no price or if the cost is 0, so no
	// empty or zero amount is drawn.
	const price = quote?.priced && quote.costUsd > 0 && formatEstimate(quote.costUsd)
	const tryWithIt = () => {
		// This has to come before `retry`, which gets no model: the default one passes only the
		// node's id, so the run has to find the successor in the node.
		putInSuccessor(node.id, successor)
		retry()
	}
	return (
		<Button
			{...props}
			look="primary"
			data-tooltip={text}
			onClick={tryWithIt}
			className={cn('h-auto min-w-0 max-w-full whitespace-normal py-[5px]', className)}
		>
			<RotateCw />
			<span className="flex min-w-0 flex-wrap justify-center gap-x-1.5">
				<span className="line-clamp-3 min-w-0 break-words">{text}</span>
				{price && <span className="whitespace-nowrap font-normal tabular-nums">{price}</span>}
			</span>
		</Button>
	)
}
