/*
 * Builds a prompt bar from the fields that a type's definition lists. `fieldToControl` translates
 * each field for `NodeControl`, which edits the node's data directly, while a `model` field goes
 * through the context's `state` and `updateState`. So the button has nothing to collect and just
 * executes the node. `hasSchemaPromptBar` tells the caller beforehand whether there is anything to
 * draw.
 */
import { useState } from 'react'
import { getNodeUi } from '../../canvas/registry/nodeRegistry'
import { ProviderModelSelect } from '../../contributions/controls/ProviderModelSelect'
import type { NodeUiContext, PromptBarField } from '../../contributions/nodeUi'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import type { ControlSpec } from '../../contributions/registries/nodeUiContributions'
import { runPluginAction } from '../../contributions/runPluginAction'
import { translateStored, useLocale } from '../../core/locale'
import { Button } from '../../ui'
import { isRunning } from '../generation/runs'
import { textOf } from '../nodeFields'
import { BarFields } from './BarFields'
import { Labelled } from './Labelled'
import { NodeControl } from './NodeControl'

/**
 * From the type of a field to the type of its control. A type that isn't listed, such as `asset`,
 * gets a text field.
 */
const CONTROLS: Record<string, string> = {
	textarea: 'textarea',
	select: 'dropdown',
	slider: 'slider',
	switch: 'toggle',
}
/**
 * The `typeof` that a default value must have, keyed by the control's type and not the field's: a
 * `switch` is looked up as `toggle`. Controls that aren't listed hold strings.
 */
const DEFAULT_TYPES: Record<string, string> = { slider: 'number', toggle: 'boolean' }

/**
 * Turns a field into a control that is stored under the field's `bind`, whatever the field's own
 * id is.
 */
export function fieldToControl(field: PromptBarField): ControlSpec {
	const { bind: key, options = [], placeholder, defaultValue } = field
	// A field may bring a complete control, which is used unchanged except for its key. `key`
	// comes after the spread, so `bind` wins over a key in the control.
	if (field.control) return { ...(field.control as unknown as ControlSpec), key }
	const type = Object.hasOwn(CONTROLS, field.type) ? CONTROLS[field.type]! : 'text'
	// Definitions may hold values of the wrong type, so anything but a number gives way to the
	// fallback. A slider with `min` 10 and `max` '50' runs from 10 to 100.
	const numberOr = (value: unknown, fallback?: number) => (typeof value === 'number' ? value : fallback)
	// Pairs of value and label, as `Object.fromEntries` needs them below. If two options share a
	// value, the later label wins.
	const choices = options.map((option): [string, string] =>
		typeof option === 'string' ? [option, option] : [option.value, option.label ?? option.value],
	)
	// Limits and options are added only for the controls that use them. For a slider, a default of
	// 5 is kept and '5' is dropped; for a dropdown it is the other way round.
	return {
		type,
		key,
		placeholder: placeholder ?? (field.type === 'asset' ? translateStored('plugin.node.assetPlaceholder') : undefined),
		// A default value of the wrong type is left out, because the control can't hold it.
		defaultValue: typeof defaultValue === (DEFAULT_TYPES[type] ?? 'string') ? defaultValue : undefined,
		...(type === 'dropdown' && { options: Object.fromEntries(choices) }),
		...(type === 'slider' && {
			min: numberOr(field.min, 0),
			max: numberOr(field.max, 100),
			step: numberOr(field.step),
		}),
	}
}

/** The fields that a type's definition lists, and the button that runs the node. */
export function SchemaPromptBar({ context }: { context: NodeUiContext }) {
	const { t } = useLocale()
	const [isStarting, setStarting] = useState(false)
	const { schema = [], extensions = [] } = getNodeUi(context.nodeType)?.promptBar ?? {}
	const { node } = context
	// `isStarting` covers the time from the press until the action settles, and `isRunning` covers
	// a run that was started elsewhere, such as from the toolbar.
	const isBusy = isStarting || isRunning(node)
	const generate = async () => {
		setStarting(true)
		await runPluginAction(context.execute)
		setStarting(false)
	}
	return (
		<>
			<BarFields>
				{schema.map((field) =>
					field.type === 'model' ? (
						<Labelled key={field.id} label={field.label ?? field.id}>
							<ProviderModelSelect
								label={field.label ?? field.id}
								value={{ providerId: textOf(context.state.providerId), model: textOf(context.state[field.bind]) }}
								onChange={({ providerId, model }) => context.updateState({ providerId, [field.bind]: model })}
							/>
						</Labelled>
					) : (
						<NodeControl key={field.id} node={node} control={fieldToControl(field)} label={field.label ?? field.id} />
					),
				)}
				{extensions.map((Extension, index) => (
					<PluginErrorBoundary key={index} source={context.nodeType}>
						<Extension ctx={context} />
					</PluginErrorBoundary>
				))}
			</BarFields>
			<Button look="primary" busy={isBusy} onClick={() => void generate()} className="justify-self-end">
				{t(isBusy ? 'canvas.working' : 'canvas.generate')}
			</Button>
		</>
	)
}

/**
 * Extensions alone are enough for a bar. `DefinedNodeBars` asks this before it draws the frame,
 * which would otherwise surround just a button for types that define no fields.
 */
export const hasSchemaPromptBar = (type: string): boolean => {
	const { schema = [], extensions = [] } = getNodeUi(type)?.promptBar ?? {}
	return schema.length > 0 || extensions.length > 0
}
