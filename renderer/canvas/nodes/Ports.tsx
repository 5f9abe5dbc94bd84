import { memo } from 'react'
import type { CanvasNode, PortSide } from '#shared'
import { useLocale } from '../../app/locale'
import { connectionRuleOf } from '../connections/connectionRules'
import { validateConnection } from '../connections/validateConnection'
import { edgesByNode, nodeById, useView } from '../store'

/** Where connections start and end: the input on the left, the output on the right. */
export const Ports = memo(function Ports({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const { allowInput, allowOutput } = connectionRuleOf(node.type)
	const isConnecting = useView((view) => view.connecting !== undefined)
	if (isConnecting) {
		return (
			<>
				{allowInput && <TargetPort node={node} side="left" />}
				{allowOutput && <TargetPort node={node} side="right" />}
			</>
		)
	}
	const hint = t('canvas.port.hint')
	return (
		<>
			{allowInput && <div className="port" data-port="left" title={`${t('canvas.port.input')} ${hint}`} />}
			{allowOutput && <div className="port" data-port="right" title={`${t('canvas.port.output')} ${hint}`} />}
		</>
	)
})

/** Shows during a connection whether it may end here. Both ports of a node answer alike. */
function TargetPort({ node, side }: { node: CanvasNode; side: PortSide }) {
	const { t } = useLocale()
	const from = useView((view) => view.connecting)
	const source = from && nodeById(from.nodeId)
	if (!source) return null

	const edges = edgesByNode()
	const touching = [source, node].flatMap(({ id }) => edges.get(id) ?? [])
	const check = validateConnection(source, node, touching)
	const isSource = source.id === node.id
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
