import { useEffect, useRef } from 'react'
import type { CanvasNode } from '#shared'
import { nodeById, updateNode } from '../../canvas/store'
import { recordStep } from '../../canvas/workspace/steps'
import { ControlInput, isKnownControl } from '../../contributions/controls/ControlInput'
import { useControlValue } from '../../contributions/controls/useControlValue'
import type { ControlSpec } from '../../contributions/registries/nodeUiContributions'
import { useLocale } from '../../core/locale'
import { ErrorLine } from '../../ui'
import { Labelled } from './Labelled'

/** Controls whose value changes with each letter or pixel, so that not every change can be an undo step. */
const CONTINUOUS = new Set(['text', 'textarea', 'number', 'slider'])

interface NodeControlProps {
	node: CanvasNode
	control: ControlSpec
	/** The control's key unless told otherwise. */
	label?: string
	/** Stored instead of `undefined` when the user empties the control. */
	emptied?: unknown
}

/** Edits one key of a node's data. What is typed until the control is left is one undo step. */
export function NodeControl({ node, control, label = control.key, emptied }: NodeControlProps) {
	const { t } = useLocale()
	const { key, type, disabled } = control
	const isUnrecorded = useRef(false)
	const record = () => {
		if (isUnrecorded.current && nodeById(node.id)) recordStep()
		isUnrecorded.current = false
	}
	const { value, error, enter, field } = useControlValue({
		control,
		kept: (node.data as Record<string, unknown> | undefined)?.[key],
		keep(entered, isLeft) {
			updateNode(node.id, { data: { ...nodeById(node.id)?.data, [key]: entered ?? emptied } })
			isUnrecorded.current = true
			if (isLeft || !CONTINUOUS.has(type)) record()
		},
	})
	const leave = () => {
		field.onBlur()
		record()
	}
	// A slider is recorded when the user releases it, because it stays focused then and has no undo of its own.
	const letGo = type === 'slider' ? leave : undefined
	const recordLast = useRef(record)
	recordLast.current = record
	useEffect(() => () => recordLast.current(), [])

	return (
		<Labelled label={label}>
			{/* biome-ignore lint/a11y/noStaticElementInteractions: it hears when the control inside is left */}
			<div ref={field.ref} onBlur={leave} onPointerUp={letGo} onKeyUp={letGo}>
				{isKnownControl(type) ? (
					<ControlInput
						control={control}
						label={label}
						value={value}
						enter={enter}
						disabled={typeof disabled === 'function' ? disabled() : disabled === true}
					/>
				) : (
					<p className="text-muted-foreground text-xs">{t('plugin.node.settingsOnly', { type })}</p>
				)}
			</div>
			{error && <ErrorLine className="text-xs">{error}</ErrorLine>}
		</Labelled>
	)
}
