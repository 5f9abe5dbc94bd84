import { memo } from 'react'
import { type CanvasNode, nodeDisplayName, type PortSide } from '#shared'
import { useLocale } from '../../core/locale'
import { connectionRuleOf } from '../connections/connectionRules'
import { refuseWire } from '../connections/validateConnection'
import { whyOnlyLine } from '../connections/wires'
import { inFlow, type Port } from '../pointer/dragConnection'
import { edgesByNode, nodeById, useView } from '../store'

/**
 * Where connections start and end: the input on the left, the output on the right. While the user draws a connection,
 * each port shows whether the connection may end there.
 */
export const Ports = memo(function Ports({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const { allowInput, allowOutput } = connectionRuleOf(node.type)
	const from = useView((view) => view.connecting)
	const isSource = from?.nodeId === node.id

	// Each port keeps its element while the user draws a connection. If the port under the pointer were replaced, React
	// wouldn't notice that the pointer leaves the node.
	const port = (side: PortSide, name: string) => {
		const { refusal, line } = isSource
			? { refusal: t('canvas.connect.self') }
			: ((from && answerOf(from, { nodeId: node.id, port: side })) ?? {})
		const answer = isSource && from?.port === side ? 'source' : refusal ? 'refused' : line ? 'line' : 'ready'
		const outcome = refusal
			? t('canvas.connect.refused', { reason: refusal })
			: (line ?? t('canvas.connect.ready', { label: nodeDisplayName(node) }))
		return (
			<div
				className="port"
				data-port={side}
				data-connect={from && answer}
				title={from ? outcome : `${name} ${t('canvas.port.hint')}`}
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

/** Why the user can't connect these ports (`refusal`), or why the connection would have no effect (`line`). */
function answerOf(from: Port, to: Port): { refusal?: string; line?: string } {
	const [source, target] = inFlow(from, to).map(({ nodeId }) => nodeById(nodeId))
	if (!source || !target) return {}
	const edges = edgesByNode()
	const touching = [source, target].flatMap(({ id }) => edges.get(id) ?? [])
	const nodes = touching.flatMap(({ sourceId }) => nodeById(sourceId) ?? [])
	return { refusal: refuseWire(source, target, { nodes, edges: touching }), line: whyOnlyLine(source, target) }
}
