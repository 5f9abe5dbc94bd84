/*
 * Draws the toolbars for picture, film and sound nodes, and the upload button that the 3D model
 * tools also use. Each toolbar first asks whether the node's settings describe what it shows now.
 * If they do, or if there is no result yet, the facts come from the next order or the speech
 * settings; a picture or film without a prompt is described from the file itself. `OriginFacts`
 * then adds where the file came from. The state of an upload is looked up by node id and isn't
 * held in these components.
 */
import { Palette, Upload, X } from 'lucide-react'
import { type CanvasNode, nodeDisplayName, resultCount } from '#shared'
import { useCanvas } from '../../../canvas/store'
import { saveAsStyle } from '../../../canvas/workspace/actions/openPanels'
import { useLocale } from '../../../core/locale'
import { Button, ErrorLine, IconButton, ToolbarDivider, Tooltip } from '../../../ui'
import type { UploadKind } from '../../assets/mediaFiles'
import { forgetUploadError, useNodeUpload } from '../../assets/nodeUploads'
import { SaveButton } from '../../assets/SaveButton'
import { uploadIntoNode } from '../../assets/uploadIntoNode'
import { outputOfOrder } from '../../jobs/enqueueOrder'
import { generationOf, kindOfNode, kindOfType } from '../../kinds/nodeKinds'
import { useRunners } from '../../models'
import { textOf, textsOf } from '../../nodeFields'
import { showsSpeech, spokenOf } from '../../sound/speech'
import { useOutputWords } from '../useOutputWords'
import { DuplicateButton } from './DuplicateButton'
import { FilmFacts } from './FilmFacts'
import { InfoButton } from './InfoButton'
import { OriginFacts, showsUpload } from './OriginFacts'
import { PictureFacts } from './PictureFacts'

/** The kinds of nodes for which the tools have their own texts. */
export type ToolKind = UploadKind | 'model3d'

interface MediaToolsProps {
	node: CanvasNode
}

/** The output settings of the node's next order. Those that its model doesn't have are `undefined`. */
function useNextOutput(node: CanvasNode) {
	const { wordOf } = useOutputWords()
	// The settings depend on the available models, so the tools are drawn again when these change.
	useRunners()
	// Read once for this drawing, without a subscription, so a change elsewhere on the canvas
	// doesn't redraw the tools by itself.
	const board = useCanvas.getState()
	// A kind that generates nothing gives no order. The empty object on the next line then leaves
	// every setting `undefined`, and the toolbars drop those facts.
	const order = generationOf(kindOfNode(node))?.order(node, board)
	const { aspectRatio, ...others } = order ? outputOfOrder(node, board, order).presets : {}
	// The ratio is the one setting that is turned into words here. The check keeps an absent one
	// from being passed to `wordOf`.
	return { ...others, aspectRatio: aspectRatio === undefined ? undefined : wordOf.aspectRatio(aspectRatio) }
}

export function ImageTools({ node }: MediaToolsProps) {
	const { t } = useLocale()
	const { data = {}, label, type } = node
	const { aspectRatio, resolution, imageCount } = useNextOutput(node)
	// With no picture the settings are shown for the coming one; with a picture but no prompt they
	// are hidden and the file is measured. Both this and `isOrdered` must stay `const`, because
	// TypeScript needs that to know that `picture` is a string where `!isOrdered` holds.
	const picture = textOf(data.imageUrl)
	// The node's settings don't describe an uploaded picture.
	const isOrdered = !picture || textOf(data.prompt)
	return (
		<>
			{/* An `ngrid_image` node takes no uploads, because its pictures go into new nodes beside it. */}
			{kindOfType(type).files && <UploadButton node={node} kind="image" />}
			<SaveFirst node={node} url={data.imageUrl} />
			<SaveStyleButton node={node} />
			<InfoButton
				kind="image"
				facts={[
					[t('node.overlay.image.info.name'), label],
					[t('node.overlay.image.info.aspect'), isOrdered && aspectRatio],
					[t('node.overlay.image.info.resolution'), isOrdered && resolution],
					[
						t('node.overlay.image.info.count'),
						isOrdered && imageCount ? t('node.overlay.image.info.countSuffix', { count: imageCount }) : undefined,
					],
					[t('node.overlay.image.info.fileName'), showsUpload(node, 'image') && textOf(data.imageName)],
				]}
			>
				{!isOrdered && <PictureFacts url={picture} />}
				<OriginFacts node={node} kind="image" />
			</InfoButton>
			<ToolbarDivider />
			<DuplicateButton node={node} />
		</>
	)
}

/** A button that saves the node's first result, once there is one. */
function SaveFirst({ node, url }: MediaToolsProps & { url: unknown }) {
	// The list comes first and the single address is the fallback: `['a', 'b']` with `'c'` saves
	// `a`, an empty list saves `c`. With neither, `first` is `undefined` and nothing is drawn.
	const [first] = textsOf(node.data?.assetUrls).concat(textsOf([url]))
	return first && <SaveButton url={first} name={nodeDisplayName(node)} />
}

function SaveStyleButton({ node: { id, data = {} } }: MediaToolsProps) {
	const { t } = useLocale()
	// `imagePath` counts only when `imageUrl` is `null` or `undefined`.
	const hasPicture = Boolean(data.imageUrl ?? data.imagePath)
	return (
		// The tooltip also says why the button is disabled.
		<span data-tooltip={t(`node.overlay.image.saveStyle.${hasPicture ? 'title' : 'disabledTitle'}`)}>
			<Button look="quiet" disabled={!hasPicture} onClick={() => saveAsStyle(id)}>
				<Palette />
				{t('node.overlay.image.saveStyle.label')}
			</Button>
		</span>
	)
}

export function VideoTools({ node }: MediaToolsProps) {
	const { t } = useLocale()
	const { data = {}, label } = node
	const count = resultCount(data)
	// `audio` can be `false`, which is a setting of its own, so it is compared with `undefined`
	// below instead of being tested for truth.
	const { aspectRatio, resolution, durationSec, audio } = useNextOutput(node)
	const film = textOf(data.videoUrl)
	// The node's settings don't describe a film that was joined or uploaded.
	const isOrdered = !film || textOf(data.prompt)
	return (
		<>
			<UploadButton node={node} kind="video" />
			<SaveFirst node={node} url={data.videoUrl} />
			<InfoButton
				kind="video"
				facts={[
					[t('node.overlay.video.info.name'), label],
					[t('node.overlay.video.info.aspect'), isOrdered && aspectRatio],
					[t('node.overlay.video.info.resolution'), isOrdered && resolution],
					[t('node.overlay.video.info.duration'), isOrdered && durationSec ? `${durationSec}s` : undefined],
					[
						t('node.overlay.video.info.audio'),
						isOrdered && audio !== undefined ? t(`node.overlay.video.info.audio.${audio ? 'on' : 'off'}`) : undefined,
					],
					[
						t('node.overlay.video.info.segments'),
						count > 1 ? t('node.overlay.video.info.segmentsCount', { count }) : undefined,
					],
					[t('node.overlay.video.info.fileName'), showsUpload(node, 'video') && textOf(data.videoName)],
				]}
			>
				{!isOrdered && <FilmFacts url={film} />}
				<OriginFacts node={node} kind="video" />
			</InfoButton>
			<ToolbarDivider />
			<DuplicateButton node={node} />
		</>
	)
}

export function AudioTools({ node }: MediaToolsProps) {
	const { t } = useLocale()
	const { data = {}, label } = node
	const { voice, speed } = spokenOf(node)
	// Before there is a sound, voice and speed tell about the coming one. Afterwards they are
	// shown only if `showsSpeech` agrees, since they would say nothing about any other sound.
	const isSpoken = !data.audioUrl || showsSpeech(node)
	return (
		<>
			<UploadButton node={node} kind="audio" />
			<InfoButton
				kind="audio"
				facts={[
					[t('node.overlay.audio.info.name'), label],
					[t('node.overlay.audio.info.voice'), isSpoken ? t(voice.name) : undefined],
					[t('node.overlay.audio.info.speed'), isSpoken ? speed : undefined],
					[t('node.overlay.audio.info.fileName'), showsUpload(node, 'audio') && textOf(data.audioName)],
				]}
			>
				<OriginFacts node={node} kind="audio" />
			</InfoButton>
			<ToolbarDivider />
			<DuplicateButton node={node} />
		</>
	)
}

export function UploadButton({ node, kind }: MediaToolsProps & { kind: ToolKind }) {
	const { t } = useLocale()
	const { isBusy, error } = useNodeUpload(node.id)
	// A node with a result offers to replace it: a picture node then gets
	// `node.overlay.image.upload.reupload`, to which `.title` or `.label` is added. `as const`
	// keeps the literal type, so that `t` can check the finished key.
	const key =
		resultCount(node.data) > 0
			? (`node.overlay.${kind}.upload.reupload` as const)
			: (`node.overlay.${kind}.upload` as const)
	return (
		<>
			<Tooltip text={t(`${key}.title`)}>
				<Button look="quiet" busy={isBusy} onClick={() => void uploadIntoNode(node.id)}>
					{!isBusy && <Upload />}
					{t(isBusy ? 'canvas.uploading' : `${key}.label`)}
				</Button>
			</Tooltip>
			{error && (
				<ErrorLine
					className="surface-floating absolute top-full left-0 mt-1.5 w-max min-w-full max-w-80 rounded-xl p-2.5"
					action={
						<IconButton size="sm" label={t('node.overlay.close.title')} onClick={() => forgetUploadError(node.id)}>
							<X />
						</IconButton>
					}
				>
					{error}
				</ErrorLine>
			)}
		</>
	)
}
