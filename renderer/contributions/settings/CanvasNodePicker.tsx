import { nodeDisplayName } from '#shared'
import { useLocale } from '../../core/locale'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { Select } from '../../ui'

interface CanvasNodePickerProps {
	label: string
	/** Only nodes of these types are offered. `undefined` for all types. */
	types: string[] | undefined
	value: unknown
	onChange(nodeId: string): void
	disabled: boolean
}

/** Lets the user choose a node of the open canvas, which is shown in another window. */
export function CanvasNodePicker({ label, types, value, onChange, disabled }: CanvasNodePickerProps) {
	const { t } = useLocale()
	const { nodes } = useSharedBoard().board
	const offered = nodes.filter(({ type }) => !types || types.includes(type))
	const none = t(offered.length > 0 ? 'plugin.host.picker.node.placeholder' : 'plugin.host.picker.node.empty')
	return (
		<Select
			label={label}
			value={String(value ?? '')}
			disabled={disabled}
			options={[
				{ value: '', label: none },
				...offered.map((node) => ({ value: node.id, label: nodeDisplayName(node) || node.id })),
			]}
			onChange={onChange}
		/>
	)
}
