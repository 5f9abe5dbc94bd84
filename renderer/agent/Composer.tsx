/*
 * Lets the user write to the agent and set how it works. Text and attachments live in the
 * `useDraft` store rather than in the component, so other code, such as the suggestions of an
 * empty chat, can fill the field. Typing writes to that store, and `sendDraft` takes no argument
 * because it reads the draft from there. Whether the agent is busy comes from `useAgent`:
 * meanwhile the send button gives way to one that interrupts, and attaching is disabled. The
 * chips, the model menu and the list of attachments subscribe to their own state, so they need no
 * props.
 */
import { File, Maximize2, Minimize2, Paperclip, SendHorizontal, Square, X } from 'lucide-react'
import { useEffect, useMemo, useRef, useState } from 'react'
import { nodeDisplayName } from '#shared'
import { typeDisplayName } from '../canvas/registry/typeNames'
import { useCanvas } from '../canvas/store'
import { useAgentSettings } from '../core/agents/agentSettings'
import { useLocale } from '../core/locale'
import { pickFiles } from '../nodes/assets/pickFile'
import { PromptField, type PromptFieldHandle } from '../nodes/prompt/PromptField'
import { Chip, IconButton, panelHasKeys, Select } from '../ui'
import { attachFiles, removeAttachment } from './attachments'
import { chooseModel, interrupt, setAutoApprovePermissions, setAutoRunChains } from './controls'
import { isEmpty, sendDraft, useDraft } from './prompts'
import { DEFAULT_MODEL, isBusy, useAgent } from './useAgent'

/**
 * Heights of the field in rows of text. The button at the upper right switches between the two.
 */
const ROWS = 2
const EXPANDED_ROWS = 8

/** The field for messages to the agent, with switches for what the agent may do without asking. */
export function Composer() {
	const { t } = useLocale()
	const [isExpanded, setExpanded] = useState(false)
	const field = useRef<PromptFieldHandle>(null)
	// The whole draft is read, not just its text, because `isEmpty` is given all of it to decide
	// whether sending is possible.
	const draft = useDraft()
	const busy = useAgent(isBusy)
	const cliSkills = useAgent((agent) => agent.cliSkills)
	const mentionItems = useNamedNodes()
	useEffect(() => {
		// The agent may have taken a while to start, so a user who works on the canvas by now keeps the focus there.
		if (panelHasKeys()) field.current?.focus()
	}, [])

	// The order of the tests matters: a busy agent hides the hint about skills. With three skills
	// the result is 'skills' while the agent is idle and 'busy' while it works.
	const placeholder = busy ? 'busy' : cliSkills.length > 0 ? 'skills' : 'normal'
	return (
		<div className="grid grid-cols-1 gap-2 border-t p-3">
			<div className="flex flex-wrap items-center gap-1.5">
				<Autonomy />
				<ModelSelect />
				<IconButton
					size="sm"
					label={t(`node.overlay.togglePrompt.${isExpanded ? 'collapse' : 'expand'}`)}
					onClick={() => setExpanded(!isExpanded)}
					className="ml-auto"
				>
					{isExpanded ? <Minimize2 /> : <Maximize2 />}
				</IconButton>
			</div>
			<Attachments />
			<PromptField
				ref={field}
				value={draft.text}
				onChange={(text) => useDraft.setState({ text })}
				onSubmit={() => void sendDraft()}
				mentionItems={mentionItems}
				slashCommands={cliSkills}
				placeholder={t(`agent.input.placeholder.${placeholder}`)}
				rows={isExpanded ? EXPANDED_ROWS : ROWS}
				isBlank
			/>
			<div className="flex items-center gap-1.5">
				<IconButton
					label={t('agent.input.attach.title')}
					disabled={busy}
					onClick={() => void pickFiles('').then(attachFiles)}
				>
					<Paperclip />
				</IconButton>
				<span className="truncate text-muted-foreground text-xs">{t('agent.input.sendHint')}</span>
				<span className="ml-auto" />
				{busy ? (
					<IconButton label={t('agent.input.interrupt.title')} onClick={interrupt}>
						<Square className="fill-current" />
					</IconButton>
				) : (
					<IconButton
						look="primary"
						label={t('agent.input.send')}
						reason={isEmpty(draft) ? t('agent.input.sendDisabled') : undefined}
						disabled={isEmpty(draft)}
						onClick={() => void sendDraft()}
					>
						<SendHorizontal />
					</IconButton>
				)}
			</div>
		</div>
	)
}

/** The nodes that can be mentioned. Nodes of the same name are listed once, because the agent can't tell them apart. */
function useNamedNodes() {
	// The selector returns the store's own array. Mapping the nodes to names in here would make a
	// new array at each call, so that is left to `useMemo` below.
	const nodes = useCanvas((canvas) => canvas.nodes)
	return useMemo(() => {
		// A later entry of a `Map` replaces the value of an earlier one with the same key, so the
		// nodes go in backwards to let the first node of a name give the type. With A (text), B
		// (image), A (video), the entries arrive as A video, B image, A text, and the map ends as
		// A text, B image.
		const typeByName = new Map(nodes.toReversed().map((node) => [nodeDisplayName(node).trim(), node.type]))
		// Nodes whose name is blank after trimming all share this key. They can't be mentioned by
		// name, so they are left out.
		typeByName.delete('')
		// Turns the order round again. A key keeps the place of its first insertion, so a repeated
		// name stands where its last node is: the example above gives B, A.
		return [...typeByName].reverse().map(([name, type]) => ({ name, description: typeDisplayName(type) }))
	}, [nodes])
}

/**
 * Two switches without state of their own. A click passes on the opposite of the value shown, and
 * the chip changes when the settings in the store do.
 */
function Autonomy() {
	const { t } = useLocale()
	// These defaults apply while there are no settings and when a single value is undefined:
	// permissions are then asked for, and chains run by themselves. A stored `false` is kept.
	const { autoApprovePermissions = false, autoRunChains = true } = useAgentSettings((state) => state.settings) ?? {}
	return (
		<>
			<Chip
				pressed={autoApprovePermissions}
				tooltip={t(`agent.autonomy.${autoApprovePermissions ? 'tooltipOn' : 'tooltipOff'}`)}
				onClick={() => setAutoApprovePermissions(!autoApprovePermissions)}
			>
				{autoApprovePermissions && <Dot />}
				{t('agent.autonomy.label')}
			</Chip>
			<Chip
				pressed={autoRunChains}
				tooltip={t('agent.continuation.tooltip')}
				onClick={() => setAutoRunChains(!autoRunChains)}
			>
				{autoRunChains && <Dot />}
				{t('agent.continuation.label')}
			</Chip>
		</>
	)
}

/**
 * Takes its colour from the text around it. Screen readers skip it, since `pressed` is already
 * passed to the chip.
 */
const Dot = () => <span aria-hidden className="mr-1.5 size-1.5 rounded-full bg-current" />

/** "sonnet[1m]" reads better as "sonnet (1m)". */
const modelLabel = (model: string): string => model.replace(/\[(\w+)\]$/, ' ($1)')

function ModelSelect() {
	const { t } = useLocale()
	const models = useAgent((agent) => agent.models)
	const selected = useAgent((agent) => agent.selectedModel)
	// Has to stay below the hooks, because React needs the same hooks to run in each render.
	// Without models there is no menu at all. Otherwise the default comes first, and the filter
	// keeps it from being listed twice.
	if (models.length === 0) return null
	return (
		<span data-tooltip={t('agent.model.tooltip')} className="min-w-0 shrink">
			<Select
				label={t('agent.modelLabel')}
				value={selected}
				options={[
					{ value: DEFAULT_MODEL, label: t('agent.model.default') },
					...models.filter((id) => id !== DEFAULT_MODEL).map((id) => ({ value: id, label: modelLabel(id) })),
				]}
				onChange={chooseModel}
				className="h-[26px] border-transparent text-xs"
			/>
		</span>
	)
}

/**
 * The index serves as key and tells `removeAttachment` which one to drop, because two files may
 * have the same name. So the list has to be drawn in the order of the draft, without filtering or
 * sorting.
 */
function Attachments() {
	const { t } = useLocale()
	const attachments = useDraft((draft) => draft.attachments)
	if (attachments.length === 0) return null
	return (
		<ul className="flex max-h-20 flex-wrap gap-1 overflow-y-auto">
			{attachments.map(({ name, mimeType }, index) => (
				<li
					key={index}
					data-tooltip={`${name}（${mimeType}）`}
					className="flex h-6 min-w-0 max-w-40 items-center gap-1 rounded-sm bg-secondary pl-1.5 text-xs"
				>
					<File aria-hidden className="size-3.5 text-muted-foreground" />
					<span className="truncate">{name}</span>
					<IconButton size="sm" label={t('agent.attach.remove')} onClick={() => removeAttachment(index)}>
						<X className="size-3.5!" />
					</IconButton>
				</li>
			))}
		</ul>
	)
}
