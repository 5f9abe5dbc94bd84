/*
 * Draws the prompt bar that a plugin has registered for a type of node and hands what the user
 * enters to the plugin's `onSubmit`. The prompt and the chosen model live in the state of this
 * component and are gone when it unmounts, while the controls write to the node's data through
 * `NodeControl`. Pressing the button brings both together in one submission, along with the
 * references from the node's context.
 */
import { useRef, useState } from 'react'
import { usePlaceBelow } from '../../canvas/overlays/usePlaceBelow'
import { nodeById } from '../../canvas/store'
import { type ChosenModel, ProviderModelSelect } from '../../contributions/controls/ProviderModelSelect'
import type { NodeBarsProps } from '../../contributions/nodeUi'
import type { NodePromptBarSpec } from '../../contributions/registries/nodeUiContributions'
import { runPluginAction } from '../../contributions/runPluginAction'
import { useLocale } from '../../core/locale'
import { Button, TextArea } from '../../ui'
import { BarFields } from './BarFields'
import { Labelled } from './Labelled'
import { NodeControl } from './NodeControl'
import { useNodeContext } from './useNodeContext'

/** The prompt bar that a plugin gives to nodes of a type. The prompt goes only to the plugin. */
export function ContributedPromptBar({ spec, node }: { spec: NodePromptBarSpec } & NodeBarsProps) {
	const context = useNodeContext(node)
	const { t } = useLocale()
	const place = useRef<HTMLDivElement>(null)
	usePlaceBelow(place, node.id)
	const [prompt, setPrompt] = useState('')
	const [model, setModel] = useState<ChosenModel>({ providerId: '', model: '' })
	const [isBusy, setBusy] = useState(false)
	const { controls = [], modelPicker } = spec

	const submit = async () => {
		setBusy(true)
		// The node is read from the store at the press, so that the submission holds what the
		// controls have stored by then, not what the last render saw.
		const data: Record<string, unknown> = { ...nodeById(node.id)?.data }
		// Only `null` and `undefined` give way to the default. With a default of 5, a stored 0 is
		// sent as 0 and a missing key as 5.
		const params = Object.fromEntries(controls.map(({ key, defaultValue }) => [key, data[key] ?? defaultValue]))
		// Without a `modelPicker`, the submission has no `model` key at all, rather than an empty
		// choice.
		const submission = { prompt, params, refs: context.refs, ...(modelPicker && { model }) }
		await runPluginAction(() => spec.onSubmit(submission, context))
		setBusy(false)
	}
	return (
		<div ref={place} className="below-node">
			<div className="surface-floating grid w-[380px] gap-2.5 rounded-2xl p-3">
				<BarFields>
					{spec.prompt !== false && (
						<TextArea
							aria-label={spec.prompt?.placeholder ?? t('plugin.node.prompt')}
							placeholder={spec.prompt?.placeholder ?? t('plugin.node.prompt')}
							data-prompt
							minLines={spec.prompt?.multiline ? 4 : 2}
							value={prompt}
							onChange={({ target }) => setPrompt(target.value)}
						/>
					)}
					{controls.map((control) => (
						<NodeControl key={control.key} node={node} control={control} />
					))}
					{modelPicker && (
						<Labelled label={t('plugin.node.model')}>
							<ProviderModelSelect
								label={t('plugin.node.model')}
								value={model}
								modality={modelPicker.modality}
								onChange={setModel}
							/>
						</Labelled>
					)}
				</BarFields>
				<Button look="primary" busy={isBusy} onClick={() => void submit()} className="justify-self-end">
					{t(isBusy ? 'canvas.working' : 'plugin.node.submit')}
				</Button>
			</div>
		</div>
	)
}
