import { memo } from 'react'
import type { CanvasNode, PortSide } from '#shared'
import { useLocale } from '../../app/locale'
import { connectionRuleOf } from '../connections/connectionRules'
import { validateConnection } from '../connections/validateConnection'
import { edgesByNode, nodeById, useView } from '../store'

/**
 * Where connections start and end: the input on the left, the output on the right. During a connection they show whether
 * it may end here; both ports of a node answer alike.
 */
export const Ports = memo(function Ports({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const { allowInput, allowOutput } = connectionRuleOf(node.type)
	const from = useView((view) => view.connecting)
	const source = from && nodeById(from.nodeId)
	const isSource = source?.id === node.id
	const refusal = isSource ? t('canvas.connect.self') : source && refusalOf(source, node)

	// Always the same elements: React would not hear the pointer leave a node whose port is replaced under it.
	const port = (side: PortSide, name: string) => {
		const answer = isSource && from?.port === side ? 'source' : refusal ? 'refused' : 'ready'
		const outcome = refusal
			? t('canvas.connect.refused', { reason: refusal })
			: t('canvas.connect.ready', { label: node.label })
		return (
			<div
				className="port"
				data-port={side}
				data-connect={source && answer}
				title={source ? outcome : `${name} ${t('canvas.port.hint')}`}
			/>
		)
	}
	return (
		<>
			{allowInput && port('left', t('canvas.port.input'))}
			{allowOutput && port('right', t('canvas.port.output'))}
		</>
	)
})

function refusalOf(source: CanvasNode, target: CanvasNode): string | undefined {
	const edges = edgesByNode()
	const touching = [source, target].flatMap(({ id }) => edges.get(id) ?? [])
	const check = validateConnection(source, target, touching)
	return check.valid ? undefined : check.reason
}
