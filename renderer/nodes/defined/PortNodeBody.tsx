/*
 * Draws a form from the ports in a node type's definition. `controlOf` turns each input into a
 * control that `NodeControl` stores in the node's data under the port's name, while a
 * `provider:model` port gets the model picker instead. The outputs are only listed as badges with
 * their types. The state of the run stands above the fields.
 */
import { getNodeDef } from '../../canvas/registry/nodeRegistry'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { ProviderModelSelect } from '../../contributions/controls/ProviderModelSelect'
import type { NodePort } from '../../contributions/nodeTypeDef'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import type { ControlSpec } from '../../contributions/registries/nodeUiContributions'
import { useLocale } from '../../core/locale'
import { Badge } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { textOf } from '../nodeFields'
import { Labelled } from './Labelled'
import { NodeControl } from './NodeControl'
import { RunLine } from './RunLine'

/** The control for each type of port. Other types get a text field, except `provider:model`. */
const CONTROLS: Record<string, string> = {
	select: 'dropdown',
	number: 'number',
	slider: 'slider',
	color: 'color',
	boolean: 'toggle',
	textarea: 'textarea',
}

/**
 * Translates a port into the form that `NodeControl` expects. The port's name becomes the key, so
 * renaming a port in a definition leaves values stored under the old name unread.
 */
function controlOf({ name, type, options = [], multiline, min, max, step }: NodePort): ControlSpec {
	// `multiline` matters only for types that `CONTROLS` doesn't list: a `number` port stays a
	// number field even with it, while an unlisted type becomes a `textarea`.
	const control = Object.hasOwn(CONTROLS, type) ? CONTROLS[type]! : multiline ? 'textarea' : 'text'
	// Options may be plain strings or objects. Both become objects here, and one without a label
	// shows its value.
	const choices = options.map((option) => (typeof option === 'string' ? { value: option, label: option } : option))
	return {
		type: control,
		key: name,
		rows: 3,
		min,
		max,
		step,
		options: { '': '—', ...Object.fromEntries(choices.map(({ value, label }) => [value, label ?? value])) },
	}
}

/** A node with a field for each of its inputs. */
export function PortNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	// A type without a definition is treated like one without ports, so the body shows the notice
	// about missing inputs instead of failing.
	const { inputs = [], outputs = [] } = getNodeDef(node.type) ?? {}
	return (
		<div className="grid h-full content-start gap-2.5 overflow-y-auto">
			<RunLine node={node} />
			{inputs.length === 0 && <p className="text-muted-foreground text-xs">{t('plugin.body.noInputs')}</p>}
			{inputs.map((port) => {
				// The star is only part of the label. The value is still stored under the plain
				// `port.name`.
				const label = port.required ? `${port.name} *` : port.name
				return (
					// Pressing a field must not drag the node.
					<KeepEvents key={port.name} className="min-w-0">
						{port.type === 'provider:model' ? (
							<ModelPort node={node} label={label} />
						) : (
							<NodeControl
								node={node}
								control={controlOf(port)}
								label={label}
								emptied={port.type === 'number' ? 0 : undefined}
							/>
						)}
					</KeepEvents>
				)
			})}
			{outputs.length > 0 && (
				<div className="flex flex-wrap gap-1">
					{outputs.map(({ name, type }) => (
						<Badge key={name}>{`${name}: ${type}`}</Badge>
					))}
				</div>
			)}
		</div>
	)
}

/**
 * The choice is kept under the fixed keys `providerId` and `model`, not under the port's name.
 * That is why the port itself isn't passed in, only its label.
 */
function ModelPort({ node, label }: Pick<NodeBodyProps, 'node'> & { label: string }) {
	const value = { providerId: textOf(node.data?.providerId), model: textOf(node.data?.model) }
	return (
		<Labelled label={label}>
			<ProviderModelSelect label={label} value={value} onChange={(chosen) => changeNodeData(node.id, { ...chosen })} />
		</Labelled>
	)
}
