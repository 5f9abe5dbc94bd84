import { memo } from 'react'
import type { CanvasNode, PortSide } from '#shared'
import { useLocale } from '../../app/locale'
import { connectionRuleOf } from '../connections/connectionRules'
import { validateConnection } from '../connections/validateConnection'
import { edgesByNode, nodeById, useView } from '../store'

/** Where connections start and end: the input on the left, the output on the right. */
export const Ports = memo(function Ports({ node }: { node: CanvasNode }) {
	const { allowInput, allowOutput } = connectionRuleOf(node.type)
	const isConnecting = useView((view) => view.connecting !== undefined)
	const Port = isConnecting ? TargetPort : RestingPort
	return (
		<>
			{allowInput && <Port node={node} side="left" />}
			{allowOutput && <Port node={node} side="right" />}
		</>
	)
})

function RestingPort({ side }: { side: PortSide }) {
	const { t } = useLocale()
	const name = t(side === 'left' ? 'canvas.port.input' : 'canvas.port.output')
	return <div className="port" data-port={side} title={`${name} ${t('canvas.port.hint')}`} />
}

/** Shows during a connection whether it may end here. Both ports of a node answer alike. */
function TargetPort({ node, side }: { node: CanvasNode; side: PortSide }) {
	const { t } = useLocale()
	const from = useView((view) => view.connecting)
	const source = from && nodeById(from.nodeId)
	if (!source) return <RestingPort side={side} />

	const isSource = source.id === node.id
	const edges = edgesByNode()
	const touching = [source, node].flatMap(({ id }) => edges.get(id) ?? [])
	const check = validateConnection(source, node, touching)
	const refusal = isSource ? t('canvas.connect.self') : check.valid ? undefined : check.reason
	return (
		<div
			className="port"
			data-port={side}
			data-connect={isSource && from.port === side ? 'source' : refusal ? 'refused' : 'ready'}
			title={
				refusal ? t('canvas.connect.refused', { reason: refusal }) : t('canvas.connect.ready', { label: node.label })
			}
		/>
	)
}
