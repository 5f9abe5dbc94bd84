/*
 * Takes the script from the node and from the nodes wired to it, and makes a parse plan of them on
 * each render. The plan feeds a forecast of what parsing would do to the scenes that exist, and
 * the forecast decides the hint, the button label and whether "as new season" is ticked. Pressing
 * a button hands the same plan to `parseInNode`. The user's own tick and the model are kept in the
 * panel state of the node.
 */
import { useMemo, useRef } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type CanvasNode, isUnread } from '#shared'
import { useCanvas } from '../canvas/store'
import { useLocale } from '../core/locale'
import { NodeFailure } from '../nodes/bodies/NodeFailure'
import { isRunning } from '../nodes/generation/runs'
import { textOf, withData } from '../nodes/nodeFields'
import { sourceNodes } from '../nodes/references/upstreamAssets'
import { NodeTextArea } from '../nodes/text/NodeTextArea'
import { useCalledField } from '../nodes/text/useCalledField'
import { Alert, Button, Checkbox, ignoreSecondClick } from '../ui'
import { fieldClass } from '../ui/Input'
import { ParseModelChoice } from './ParseModelChoice'
import { parseButtonLabel } from './parseButtonLabel'
import { cancelParse, type ForeseenDraft, parseInNode, setPanelState, usePanelState } from './parseRun'
import type { StageProps } from './StoryboardBoard'
import { buildParsePayload, collectScriptSources, type ParsePlan } from './scriptSources'
import { useForeseenDraft } from './useForeseenDraft'

/** Coding agents put a screenplay into `text`, the user into `rawText`. */
const readScript = ({ data }: CanvasNode): string => textOf(data?.rawText) ?? textOf(data?.text) ?? ''
/**
 * Once the user types, `rawText` holds the script. `text` is cleared with it, or `readScript`
 * could fall back to the agent's older script when `rawText` yields nothing.
 */
const writeScript = (node: CanvasNode, rawText: string) => withData(node, { rawText, text: undefined })

/** The stage in which the user enters or wires a screenplay, and has it parsed. */
export function ScriptParsePanel({ node, storyboard }: StageProps) {
	const { t } = useLocale()
	const field = useRef<HTMLTextAreaElement>(null)
	useCalledField(node.id, field)
	// `useShallow` compares the source nodes one by one, so changes elsewhere on the canvas don't
	// render the panel again. It also keeps the array the same, which the memo below relies on.
	const wired = useCanvas(useShallow((board) => sourceNodes(node.id, board)))
	const sources = useMemo(() => collectScriptSources(wired), [wired])
	// Trimmed only for the plan. The text area shows the script as it was typed.
	const plan = buildParsePayload(readScript(node).trim(), sources)
	const { scenes = [], draft } = storyboard
	// With no scenes there is nothing to compare with, so the draft is withheld.
	const foreseen = useForeseenDraft(node.id, plan.payload, scenes.length > 0 ? draft : undefined)
	const { append: chosen } = usePanelState(node.id)
	// The user's tick wins over the default, which is to append if the script isn't known. With no
	// tick, `isKnown` false gives true and `isKnown` true gives false. Without a forecast it is
	// false, even if a tick is still stored.
	const append = foreseen !== undefined && (chosen ?? !foreseen.isKnown)
	const isBusy = isRunning(node)
	const scopeTitle = textOf(node.data?.scopeTitle)
	const unread = scenes.filter(isUnread).length
	// Passes on `chosen` and not `append`, so that `parseInNode` can tell an explicit tick from a
	// default.
	const parse = (update: 'changes' | 'all') => void parseInNode(node.id, plan, { append: chosen, update })
	// The main button is disabled when there is nothing to parse, or when the script is the same
	// as before and would not be appended. Ticking "as new season" therefore enables it again for
	// an unchanged script. `ignoreSecondClick` listens in the capture phase, so it gets a click
	// before the buttons do.
	return (
		<div className="flex h-full flex-col gap-2.5">
			{foreseen && (
				<p className="text-muted-foreground text-xs">
					{t(append ? 'parsePanel.willAppend' : outcomeOf(foreseen), { count: scenes.length })}
				</p>
			)}
			{scopeTitle && <Alert className="font-normal text-xs">{t('parsePanel.scoped', { title: scopeTitle })}</Alert>}
			<NodeTextArea
				ref={field}
				node={node}
				read={readScript}
				write={writeScript}
				aria-label={t('parsePanel.script')}
				placeholder={t('parsePanel.placeholder')}
				className={`${fieldClass} min-h-24 flex-1 resize-none px-2.5 py-2 text-base`}
			/>
			<PlanNote nodeId={node.id} plan={plan} />
			{unread > 0 && <p className="text-warning-ink text-xs">{t('parsePanel.unread', { count: unread })}</p>}
			<div onClickCapture={ignoreSecondClick} className="flex flex-wrap items-center gap-x-2 gap-y-1.5">
				<Button
					look="primary"
					busy={isBusy}
					disabled={!isBusy && (!plan.payload || (!append && foreseen?.isSame))}
					onClick={() => parse('changes')}
				>
					{isBusy ? t('parsePanel.parsing') : parseButtonLabel(t, { scenes: scenes.length, foreseen, append })}
				</Button>
				{isBusy && (
					<Button look="quiet" onClick={() => void cancelParse(node.id)}>
						{t('common.cancel')}
					</Button>
				)}
				{!isBusy && foreseen?.isKnown && !append && (
					<Button look="quiet" size="sm" data-tooltip={t('parsePanel.readAllHint')} onClick={() => parse('all')}>
						{t('parsePanel.readAll')}
					</Button>
				)}
				<ParseModelChoice nodeId={node.id} />
				{storyboard.isRefetching && <span className="text-muted-foreground text-xs">{t('parsePanel.waiting')}</span>}
			</div>
			{foreseen && (
				<div data-tooltip={t('parsePanel.asNewSeasonHint')} className="w-fit">
					<Checkbox checked={append} onChange={(checked) => setPanelState(node.id, { append: checked })}>
						{t('parsePanel.asNewSeason')}
					</Checkbox>
				</div>
			)}
			<NodeFailure boxed node={node} />
		</div>
	)
}

/**
 * The order matters: `gone` only counts for a known script. A known one with `gone` at 2 gives the
 * removal hint, with 0 the update hint.
 */
function outcomeOf({ isKnown, gone }: ForeseenDraft) {
	if (!isKnown) return 'parsePanel.willReplace'
	return gone > 0 ? 'parsePanel.willRemove' : 'parsePanel.willUpdate'
}

/** Says which of the sources is parsed, and which ones are not. */
function PlanNote({ nodeId, plan: { willParse, ignored } }: { nodeId: string; plan: ParsePlan }) {
	const { t } = useLocale()
	// Unset until there is a result for the images. The wording then depends on whether some of
	// them were skipped.
	const { images } = usePanelState(nodeId)
	if (!willParse) return null
	return (
		<p className="text-muted-foreground text-xs">
			{t('parsePanel.willParse', { source: willParse })}{' '}
			{ignored.length > 0 && `${t('parsePanel.notUsed', { sources: ignored.join(', ') })} `}
			{images && t(images.skipped > 0 ? 'parsePanel.imagesSkipped' : 'parsePanel.images', { ...images })}
		</p>
	)
}
