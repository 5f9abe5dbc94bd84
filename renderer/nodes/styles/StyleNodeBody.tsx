/*
 * Fills a style node with its cover, a button for choosing another style and, once a picture is
 * wired in, a button that redraws that picture. A redraw goes through `runJobInNode`, which is
 * given `redraw`: it builds the request, finds the provider and model, settles the aspect ratio
 * and sends all of it over IPC. The body itself only reads the node and the run's state.
 */
import { Palette, WandSparkles } from 'lucide-react'
import { nearestShape } from '#shared'
import { useCanvas } from '../../canvas/store'
import { openLibraryFor } from '../../canvas/workspace/actions/openPanels'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Button, IconButton, Tooltip } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { NodeFailure } from '../bodies/NodeFailure'
import { findComposer } from '../generation/findComposer'
import { isRunning, runJobInNode } from '../generation/runs'
import { buildStyleRequest } from '../jobs/composerRequests'
import { textOf } from '../nodeFields'
import { loadFileShape } from '../references/fileShapes'
import { StyleCover } from './StyleCover'

/**
 * Its type is taken from the second parameter of `runJobInNode`, so a change to that signature
 * shows up here as a type error. The job id and node id go along with the request.
 */
const redraw: Parameters<typeof runJobInNode>[1] = async (node, board, jobId) => {
	// `ratio` and `upstreamAssetUrl` are taken out of the spread because both are needed before
	// the call: the first may be empty and is then worked out from the second.
	const { ratio, upstreamAssetUrl, ...request } = buildStyleRequest(node, board)
	// This has to finish before the ratio is settled, because `ratios` depends on the model that
	// is found.
	const { providerId, model, ratios } = await findComposer(node, board, request.refAssetUrls)
	// A ratio set in the request wins, and the picture isn't measured then.
	const chosenRatio = ratio ?? (await ratioOf(upstreamAssetUrl, ratios))
	return ipcClient.gen.style.invoke({
		...request,
		providerId,
		model,
		upstreamAssetUrl,
		ratio: chosenRatio,
		chosenRatio,
		jobId,
		nodeId: node.id,
	})
}

/** The aspect ratio nearest to that of the picture, among those that the model offers. */
async function ratioOf(url: string | undefined, ratios: readonly string[]): Promise<string | undefined> {
	// Without a picture, a readable shape or a list of ratios the result is undefined, and the
	// request goes out without a ratio. A 1600 × 900 picture with the choices 1:1 and 16:9 should
	// give 16:9.
	const shape = url && (await loadFileShape({ assetUrl: url, kind: 'image' }))
	return shape && ratios.length > 0 ? nearestShape(shape, ratios) : undefined
}

/** Shows the node's style, lets the user choose another one, and redraws the wired picture in that style. */
export function StyleNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	// Asks the same builder that `redraw` uses, so the button appears when the request would have
	// a picture to work on.
	const canRedraw = useCanvas((board) => buildStyleRequest(node, board).upstreamAssetUrl !== undefined)
	const { presetId, styleName, coverAssetUrl, positivePrompt, stylePrompt } = node.data ?? {}
	// Stays undefined for a node without a style. The cover then shows the general label, the line
	// at the bottom is empty, and the icon button offers to select a style instead of changing it.
	const name = textOf(styleName)
	const isBusy = isRunning(node)
	// Blank words don't count: a prompt of two spaces is trimmed to an empty string, and the
	// redraw button is disabled.
	const hasWords = String(positivePrompt ?? stylePrompt ?? '').trim() !== ''
	return (
		<div className="absolute inset-0">
			<StyleCover
				id={textOf(presetId)}
				name={name ?? t('node.overlay.chip.style')}
				url={textOf(coverAssetUrl)}
				width={node.width}
				className="text-2xl"
			/>
			<KeepEvents className="absolute top-2 right-2">
				<IconButton
					label={name ? t('styleBody.changeStyle', { name }) : t('styleBody.selectStyle')}
					onClick={() => openLibraryFor(node.id)}
					className="bg-black/55 text-white not-disabled:hover:bg-black/75 not-disabled:hover:text-white"
				>
					<Palette />
				</IconButton>
			</KeepEvents>
			<div className="absolute inset-x-0 bottom-0 flex max-h-full flex-col gap-2 bg-linear-to-t from-black/75 to-transparent p-2.5 pt-8">
				<NodeFailure node={node} className="min-h-0 overflow-y-auto rounded-md bg-popover p-2" />
				<div className="flex min-h-[30px] items-center gap-2">
					<span className="min-w-0 flex-1 truncate font-semibold text-base text-white">{name}</span>
					{canRedraw && (
						<KeepEvents>
							<Tooltip text={t('styleBody.redraw.title')}>
								<Button
									look="primary"
									busy={isBusy}
									disabled={!hasWords}
									onClick={() => void runJobInNode(node.id, redraw)}
								>
									{!isBusy && <WandSparkles />}
									{t(isBusy ? 'styleBody.redrawing' : 'styleBody.redraw')}
								</Button>
							</Tooltip>
						</KeepEvents>
					)}
				</div>
			</div>
		</div>
	)
}
