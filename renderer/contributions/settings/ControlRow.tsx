/*
 * Draws the row of a control that edits one key, choosing the input by the control's type. A
 * `secret` goes to `SecretField`, with the plugin id taken from the tab's id. Other types read
 * their value from the tab's `getControlValue` and hand new ones to its `setControlValue`, by way
 * of `useControlValue`.
 */
import type { ReactNode } from 'react'
import { ControlInput, isKnownControl } from '../controls/ControlInput'
import { type ChosenModel, ProviderModelSelect } from '../controls/ProviderModelSelect'
import { useControlValue } from '../controls/useControlValue'
import type { ControlSpec } from '../registries/nodeUiContributions'
import { CanvasNodePicker } from './CanvasNodePicker'
import { Row } from './Row'
import { SecretField } from './SecretField'
import { type PluginSettingsTab, pluginIdOf, readFlag, type SettingItem } from './settingsTab'

interface ControlRowProps {
	item: SettingItem
	control: ControlSpec
	tab: PluginSettingsTab
	onDone(): void
}

/** The row of a control. The app stores secrets itself, instead of passing them to the tab's `setControlValue`. */
export const ControlRow = (props: ControlRowProps) =>
	props.control.type === 'secret' ? (
		<SecretField {...props} pluginId={pluginIdOf(props.tab)} />
	) : (
		<ValueRow {...props} />
	)

function ValueRow({ item, control, tab, onDone }: ControlRowProps) {
	const { value, error, enter, field } = useControlValue({
		control,
		kept: tab.getControlValue?.(control.key),
		// Waits for the plugin to finish before `onDone` draws the tab again, so that
		// `getControlValue` is then asked after the change. If `setControlValue` fails, `onDone`
		// isn't called.
		keep: async (entered) => {
			await tab.setControlValue?.(control.key, entered)
			onDone()
		},
		checksAtOnce: true,
	})
	const shared = { label: item.name, disabled: readFlag(control.disabled, false) }
	// These are functions so that an element is built just for the picker in use.
	const pickers: Record<string, () => ReactNode> = {
		model: () => <ProviderModelSelect {...shared} value={value as ChosenModel | undefined} onChange={enter} />,
		node: () => <CanvasNodePicker {...shared} types={control.nodeTypes} value={value} onChange={enter} />,
	}
	const pick = Object.hasOwn(pickers, control.type) ? pickers[control.type] : undefined
	// A control of unknown type still shows its name and description, but no input.
	if (!pick && !isKnownControl(control.type)) return <Row item={item} />
	return (
		<Row item={item} error={error}>
			<div {...field} className="grid [&>[role=switch]]:justify-self-end">
				{pick ? pick() : <ControlInput {...shared} control={control} value={value} enter={enter} />}
			</div>
		</Row>
	)
}
