import { ArrowUp, Languages, Square } from 'lucide-react'
import type { CanvasNode } from '#shared'
import { chosenModelOf } from '#vendors'
import { useCanvas } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../core/locale'
import { IconButton, ignoreSecondClick, keepFocus, ToolbarDivider } from '../../ui'
import { cancelRun, isRunning } from '../generation/runs'
import type { PromptOrder } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { useRunners } from '../models'
import { nodeSkills } from '../nodeFields'
import { withMentionsOfNow } from '../prompt/followMentions'
import { ModelPicker } from '../prompt/ModelPicker'
import { SkillPicker } from '../prompt/SkillPicker'
import { CostEstimate } from './CostEstimate'
import { usePrompts } from './promptState'
import { isPrompt, translatePrompt } from './sendPrompt'
import { useServingModel } from './useCostEstimate'

interface PromptControlsProps {
	node: CanvasNode
	text: string
	/** What sending the text now would order. */
	order?: PromptOrder
	onSend(): void
	onReplaceText(text: string): void
	/** Moves the focus back to the prompt. */
	onDone(): void
}

/** The lower line of the prompt bar, with the skills, the model, the output settings, the price and the send button. */
export function PromptControls({ node, text, order, onSend, onReplaceText, onDone }: PromptControlsProps) {
	const { t } = useLocale()
	const kind = kindOfNode(node)
	const { isSending, isTranslating } = usePrompts((prompts) => prompts[node.id]) ?? {}
	const task = order?.task ?? 'text'
	const serving = useServingModel(order?.priced)
	const providers = useRunners((runners) => runners.providers)
	// For texts only `genModelKey` was chosen by the user. `model` names the model that wrote the last text.
	const chooser = order ? node : { data: { genModelKey: node.data?.genModelKey } }
	const isWritten = isPrompt(text)
	const isBusy = isSending || isRunning(node)

	const send = () => {
		// A field such as an option of a skill stores its text only when it loses the focus. `onDone` focuses the prompt.
		if (document.activeElement?.matches('input')) onDone()
		onSend()
	}
	const translate = async () => {
		const board = useCanvas.getState()
		const translated = await translatePrompt(node.id, text)
		if (translated) onReplaceText(withMentionsOfNow(node.id, translated, board))
	}
	return (
		<div className="flex items-center gap-0.5">
			{kind.skillModality && (
				<SkillPicker
					modality={kind.skillModality}
					durationSec={order?.priced?.durationSec}
					value={nodeSkills(node)}
					onChange={(skills) => changeNodeData(node.id, { ...skills })}
				/>
			)}
			<ToolbarDivider className="mx-0.5 first:hidden" />
			<ModelPicker
				capability={kind.capability}
				task={task}
				value={chosenModelOf(chooser, { providers })}
				serving={serving}
				onChange={(genModelKey) => changeNodeData(node.id, { genModelKey })}
				placeholder={t(kind.modelPlaceholder)}
				onDone={onDone}
			/>
			{kind.Choices && order && (
				// If `Choices` shows nothing, the divider before it is hidden too.
				<div className="flex items-center gap-0.5 has-[>:only-child]:hidden">
					<ToolbarDivider className="mx-0.5" />
					<kind.Choices node={node} order={order} onDone={onDone} />
				</div>
			)}
			<CostEstimate request={isSending ? undefined : order?.priced} className="ml-auto pl-2" />
			<IconButton
				className="ml-auto"
				label={t(isTranslating ? 'node.overlay.translate.busy' : 'node.overlay.translate.tooltip')}
				busy={isTranslating}
				disabled={!isWritten}
				onClick={() => void translate()}
			>
				<Languages />
			</IconButton>
			<div onClickCapture={ignoreSecondClick}>
				{isRunning(node) && node.data?.jobId ? (
					<IconButton look="primary" size="lg" label={t('common.cancel')} onClick={() => void cancelRun(node.id)}>
						<Square className="size-3.5! fill-current" />
					</IconButton>
				) : (
					<IconButton
						look="primary"
						size="lg"
						label={t(isBusy ? 'node.overlay.send.busy' : 'node.overlay.send')}
						reason={isBusy || isWritten ? undefined : t('node.overlay.send.empty')}
						busy={isBusy}
						disabled={!isBusy && (!isWritten || isTranslating)}
						onMouseDown={keepFocus}
						onClick={send}
					>
						<ArrowUp />
					</IconButton>
				)}
			</div>
		</div>
	)
}
