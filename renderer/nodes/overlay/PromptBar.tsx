/*
 * Draws the bar below a node in which the user writes a prompt, attaches references and sends it.
 * The text shown is the draft from the prompt store, or else the prompt stored in the node, and
 * typing writes back to the draft. From this text and the board each render derives the order,
 * whose task selects the model, which in turn limits how many pictures can be mentioned. Errors
 * and texts to restore come back through the same prompt store, and effects apply them to the
 * field and the focus.
 */
import { Maximize2, Minimize2 } from 'lucide-react'
import { useEffect, useMemo, useRef, useState } from 'react'
import { type AiTask, type CanvasNode, referencesOf } from '#shared'
import { takesOf } from '../../canvas/connections/wires'
import { usePlaceBelow } from '../../canvas/overlays/usePlaceBelow'
import { useCanvas, useView } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../core/locale'
import { onMendedInSettings } from '../../frame/windows/settingsLeft'
import { wayToMend } from '../../frame/windows/wayToMend'
import { IconButton } from '../../ui'
import { sourcesToCome } from '../composite/compositeInputs'
import { putInSuccessor } from '../generation/successor'
import { generationOf, kindOfNode, promptKindOf } from '../kinds/nodeKinds'
import { picturesFor, runnerOf, useRunners } from '../models'
import { nodeSkills, textOf, textsOf } from '../nodeFields'
import { CameraMovementPicker } from '../prompt/CameraMovementPicker'
import { ConnectRefButton } from '../prompt/ConnectRefButton'
import { findMissingMentions } from '../prompt/mentions'
import { PromptField, type PromptFieldHandle } from '../prompt/PromptField'
import { RefChipsRow } from '../prompt/RefChips'
import { useFirstReference } from '../prompt/useFirstReference'
import { useFileShape } from '../references/fileShapes'
import { unwire } from '../references/unwire'
import { lentKinds, materialOf, namedRefs, sourceNodes } from '../references/upstreamAssets'
import { StyleChip } from '../styles/StyleChip'
import { documentOf, nodeText } from '../text/nodeText'
import { useCalledField } from '../text/useCalledField'
import { isBlank } from './isBlank'
import { PromptControls } from './PromptControls'
import { PromptHints } from './PromptHints'
import { PromptNotice } from './PromptNotice'
import { changePrompt, forgetSeen, usePrompts } from './promptState'
import { QuickPrompts } from './QuickPrompts'
import { findModel, sendPrompt } from './sendPrompt'

const TASKS_WITH_PICTURES: Partial<Record<AiTask, AiTask>> = {
	'text-to-image': 'image-to-image',
	'text-to-video': 'image-to-video',
	'text-to-3d': 'image-to-3d',
}
/**
 * A task without an entry stays as it is, and no task counts as "text". So "text-to-image" becomes
 * "image-to-image", while "image-to-video" remains unchanged.
 */
const withPictures = (task: AiTask = 'text'): AiTask => TASKS_WITH_PICTURES[task] ?? task

const ROWS = 3
const EXPANDED_ROWS = 8

/**
 * Whether the prompt bar may take the focus. It may not if the user has moved the focus elsewhere by now, or doesn't see
 * the bar because its node is out of view.
 */
function mayTakeKeyboard(bar: HTMLElement | null): boolean {
	// The focus is free if it rests on the page itself or on a node, not in some other field.
	// Being out of view matters just for this case: a bar that already contains the focus may keep
	// it, as the next line says.
	const isFree = document.activeElement?.matches('body, .node') && !bar?.matches('[data-node-is-away]')
	return isFree || bar?.contains(document.activeElement) || false
}

/** Where people write what a node is to make, and send it. */
export function PromptBar({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const place = useRef<HTMLDivElement>(null)
	const field = useRef<PromptFieldHandle>(null)
	usePlaceBelow(place, node.id)
	const [isExpanded, setExpanded] = useState(false)
	const { draft, notice, isTranslating, isSending, putBack } = usePrompts((prompts) => prompts[node.id]) ?? {}
	const isPicking = useView((view) => view.refTargetId === node.id)
	const nodes = useCanvas((canvas) => canvas.nodes)
	const edges = useCanvas((canvas) => canvas.edges)

	const kind = kindOfNode(node)
	const generation = generationOf(kind)
	// An empty draft is still a draft. If the user clears the field, it stays empty and doesn't
	// fall back to the stored prompt, which `||` would bring back.
	const text = draft ?? textOf(node.data?.prompt) ?? ''
	const { quickPrompts, promptPlaceholder } = promptKindOf(node)
	const isForText = quickPrompts.length > 0
	const taken = generation ? takesOf(kind.types[0]!) : []
	const takesPictures = taken.includes('image')
	const showsAll = taken.includes('video')
	const manualUrls = textsOf(node.data?.refFileIds)
	// Memoized because `mentionable` below depends on it. A new object on each render would make
	// that list new each time too.
	const references = useMemo(() => namedRefs(node, { nodes, edges }), [node, nodes, edges])
	const sources = sourceNodes(node.id, { nodes, edges })
	// Sources that can't lend anything this node takes are dropped first. An empty audio node
	// wired to a picture is therefore not reported as something still to come.
	const { empty } = sourcesToCome(sources.filter((source) => lentKinds(source).some((kind) => taken.includes(kind))))
	// The order depends on the available models, and may take its aspect ratio from a reference.
	const runners = useRunners()
	useFileShape(materialOf(node, { nodes, edges }).shapedBy)
	const order = generation?.order(node, { nodes, edges }, text)
	// Asks for the model of the variant with pictures even while none is connected, so that the
	// limit on pictures is known before the first one is added.
	const runner = runnerOf(node, withPictures(order?.task), runners)
	const cap = picturesFor(runner, kind.capability)
	// Pictures beyond the model's limit can't be mentioned: with a cap of 2 and three pictures,
	// the first two remain. Videos and audios follow uncapped, but just for kinds that take
	// videos.
	const mentionable = useMemo(() => {
		if (!takesPictures) return []
		const { images, videos, audios } = references
		return [...images.slice(0, cap), ...(showsAll ? [...videos, ...audios] : [])]
	}, [takesPictures, references, cap, showsAll])

	const followTyping = useFirstReference({
		nodeId: node.id,
		references: mentionable,
		takesReferences: takesPictures && !isForText && cap > 0,
		// Reads the ref when called, because the field isn't mounted yet while this component
		// renders for the first time.
		mention: (name) => field.current?.insertMention(name),
	})

	useCalledField(node.id, field)
	useEffect(() => {
		// Compares with `undefined`, so that an empty text is put back as well. Clearing `putBack`
		// afterwards lets the same text be put back a second time, since the effect runs only when
		// the value changes.
		if (putBack === undefined) return
		field.current?.replaceText(putBack)
		changePrompt(node.id, { putBack: undefined })
	}, [putBack, node.id])
	// Does its work on cleanup alone, that is when the bar closes or is given another node.
	useEffect(() => () => forgetSeen(node.id), [node.id])
	// Runs for each new notice object, even if its text is the same. An error brings the user back
	// to the prompt if the focus may be taken. If settings can mend the problem, the effect also
	// waits for that, and the returned function ends the wait once the notice changes or the bar
	// closes.
	useEffect(() => {
		if (notice?.isError && mayTakeKeyboard(place.current)) field.current?.focus()
		if (!notice?.tab && !wayToMend(notice?.reason)) return
		return onMendedInSettings(
			() => findModel(node.id),
			() => {
				// Asked before the notice is removed, because the focus may be on a button inside
				// it, which disappears together with the notice.
				const isHere = mayTakeKeyboard(place.current)
				changePrompt(node.id, { notice: undefined })
				if (isHere) field.current?.focus()
			},
			{ canBeOpen: true },
		)
	}, [notice, node.id])

	/** Replaces the prompt, even if this bar was closed meanwhile, or the user writes elsewhere by now. */
	const replaceText = (draft: string) =>
		field.current && mayTakeKeyboard(place.current)
			? field.current.replaceText(draft)
			: changePrompt(node.id, { draft })
	const closeNotice = () => changePrompt(node.id, { notice: undefined })
	const focusField = () => field.current?.focus()
	const send = (prompt: string) => void sendPrompt(node.id, prompt)
	return (
		<div ref={place} className="below-node">
			<div className="prompt-bar surface-floating grid grid-cols-1 gap-2.5 p-3">
				<div className="flex items-center gap-2">
					{isForText ? (
						<QuickPrompts
							prompts={quickPrompts}
							hasText={nodeText(node) !== '' || documentOf(node) !== undefined}
							onSend={send}
						/>
					) : (
						takesPictures && (
							<ConnectRefButton
								imageCount={references.images.length}
								cap={cap}
								isPending={isPicking}
								onToggle={() => useView.setState({ refTargetId: isPicking ? undefined : node.id })}
							/>
						)
					)}
					{!isForText && takesPictures && <StyleChip node={node} board={{ nodes, edges }} />}
					{!isForText && showsAll && (
						<CameraMovementPicker
							value={nodeSkills(node)}
							onChange={(skills) => changeNodeData(node.id, { ...skills })}
							onDone={focusField}
						/>
					)}
					<IconButton
						label={t(`node.overlay.togglePrompt.${isExpanded ? 'collapse' : 'expand'}`)}
						onClick={() => setExpanded(!isExpanded)}
						className="ml-auto"
					>
						{isExpanded ? <Minimize2 /> : <Maximize2 />}
					</IconButton>
				</div>
				{takesPictures && (
					<RefChipsRow
						references={references}
						manualUrls={manualUrls}
						sentUrls={referencesOf(order?.request ?? {})}
						cap={cap}
						showsAll={showsAll}
						onChangeManual={(urls) => changeNodeData(node.id, { refFileIds: urls })}
						onUnwire={(url) => unwire(node.id, url)}
						onMention={(name) => field.current?.insertMention(name)}
					/>
				)}
				<PromptHints
					emptySources={empty}
					missingMentions={takesPictures ? findMissingMentions(text, Object.values(references).flat()) : []}
					task={order?.task}
					runner={runner}
				/>
				<PromptField
					ref={field}
					value={text}
					onChange={(draft) => {
						// Typing also resets `isClosing`, so that a mark set earlier doesn't
						// outlast new input.
						changePrompt(node.id, { draft, isClosing: undefined })
						followTyping(draft)
					}}
					onSubmit={() => send(text)}
					references={mentionable}
					placeholder={t(typeof promptPlaceholder === 'function' ? promptPlaceholder(node) : promptPlaceholder)}
					rows={isExpanded ? EXPANDED_ROWS : ROWS}
					readOnly={isTranslating}
					// Backspace in the empty field of a blank node deletes the node. While its prompt is being sent, the node may
					// still look blank, but must not be deleted.
					isBlank={!isSending && isBlank(node)}
					isUntouched={draft === undefined}
					isPicking={isPicking}
				/>
				{notice && (
					<PromptNotice
						notice={notice}
						capability={promptKindOf(node).capability}
						onUseModel={(successor) => {
							// The model is changed first, then the notice goes. The focus can move
							// without asking `mayTakeKeyboard`, since the user has just clicked in
							// this bar.
							putInSuccessor(node.id, successor)
							closeNotice()
							focusField()
						}}
						onClose={closeNotice}
					/>
				)}
				<PromptControls
					node={node}
					text={text}
					order={order}
					onSend={() => send(text)}
					onReplaceText={replaceText}
					onDone={focusField}
				/>
			</div>
		</div>
	)
}
