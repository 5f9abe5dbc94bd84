/*
 * Shows the model that a node will use and lets the user choose another. The button and the menu
 * may disagree on purpose: the button names the model that is really used, which is the chosen or
 * else the routed one, with its id replaced by `serving`, while the menu ticks only what the user
 * chose. The menu has four states, checked in this order: an error, loading, no options, and the
 * list.
 */
import { Box, ChevronDown } from 'lucide-react'
import { type AiTask, cn, type ModelCapability, reason } from '#shared'
import { knownName, modelInWords, translateReason, useLocale } from '../../core/locale'
import { openSettings } from '../../frame/windows/openSettings'
import { Button, ErrorLine, Menu, MenuItem } from '../../ui'
import { type ModelKey, type ModelRef, useRunners } from '../models'
import { MakerName } from './MakerName'
import { type ModelOption, modelNameOf, useModelOptions } from './useModelOptions'

export interface ModelPickerProps {
	capability: ModelCapability
	/** If no model was chosen, the picker shows the one that would be used for this task. */
	task: AiTask
	value: Partial<ModelRef>
	/** The model that will really be used, if known. It replaces a chosen one that takes no references, for example. */
	serving?: string
	onChange(key: ModelKey): void
	placeholder?: string
	/** Moves the focus back to the prompt when the menu closes. */
	onDone?(): void
}

export function ModelPicker({ capability, task, value, serving, onChange, placeholder, onDone }: ModelPickerProps) {
	const { t, locale } = useLocale()
	const { options, switchedOff, error, routed } = useModelOptions(capability, task)
	// Both ids have to match, because several providers can offer the same model.
	const optionOf = (ref: Partial<ModelRef> = {}): ModelOption | undefined =>
		options?.find(({ providerId, modelId }) => modelId === ref.modelId && providerId === ref.providerId)

	const chosen = optionOf(value)
	// The routed model counts only as long as the user has chosen none.
	const fallback = value.modelId ? undefined : routed
	const asked = value.modelId ? value : fallback
	// Only the model id is replaced: with model "a" of provider "p" chosen and "b" serving, "b" of
	// "p" is shown. Without a chosen or routed model, `serving` has no effect, and the button
	// shows the placeholder.
	const shown = asked && serving ? { ...asked, modelId: serving } : asked
	// The provider's type helps to name a model that is not among the options.
	const type = useRunners(({ providers }) => providers?.find(({ id }) => id === shown?.providerId)?.type)
	const option = optionOf(shown)
	const known = option?.label ?? (shown?.modelId && modelNameOf(type, shown.modelId))
	const label = known && modelInWords(known)
	// `option` is the shown model, so the tooltip gives the id of the serving one. If that is not
	// in the list, the tooltip falls back to the general text.
	const name = value.modelId && option && `${knownName(option.providerName)} · ${option.modelId}`
	return (
		<Menu
			side="top"
			onCloseAutoFocus={(event) => {
				// Without `onDone`, the menu handles the focus in its own way.
				if (!onDone) return
				event.preventDefault()
				onDone()
			}}
			trigger={
				<Button
					look="quiet"
					data-tooltip={
						name || (fallback && label ? t('genModel.default', { model: label }) : t('genModel.selectModel'))
					}
					className={cn('min-w-0 shrink', !value.modelId && 'text-muted-foreground')}
				>
					<Box />
					<MakerName name={label ?? placeholder ?? t('node.overlay.modelPlaceholder.default')} model={shown} />
					<ChevronDown className="size-3.5!" />
				</Button>
			}
		>
			{error ? (
				<ErrorLine className="p-2">{error}</ErrorLine>
			) : !options ? (
				<p className="px-2.5 py-1.5 text-muted-foreground">{t('genModel.loading')}</p>
			) : options.length === 0 ? (
				<>
					<p className="px-2.5 py-1.5">
						{switchedOff
							? translateReason(reason('switchedOff', { provider: switchedOff }), locale)
							: t('genModel.none', { capability: t(`capability.${capability}`) })}
					</p>
					<MenuItem onSelect={() => openSettings('ai_providers')}>{t('node.overlay.openSettings.button')}</MenuItem>
				</>
			) : (
				options.map((option) => (
					<MenuItem key={option.key} checked={option === chosen} onSelect={() => onChange(option.key)}>
						<span className="block truncate">{modelInWords(option.label)}</span>
						<span className="block truncate text-muted-foreground text-xs">{knownName(option.providerName)}</span>
					</MenuItem>
				))
			)}
		</Menu>
	)
}
