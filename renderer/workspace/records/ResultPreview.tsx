/*
 * Previews the files of a finished job. One viewer is chosen for the whole job from its type and
 * media type, and each file is then drawn by its own MadeFile, which adds the buttons and
 * remembers whether the file is missing. Picture, Film and Sound report a load error through
 * `onMissing`, and MadeFile then replaces the preview with a notice. Models can be viewed only in
 * glTF format and otherwise get a line of text.
 */
import { FileX, Plus } from 'lucide-react'
import { type ComponentType, useState } from 'react'
import { type JobRecord, textsOf, unique } from '#shared'
import { useLocale } from '../../core/locale'
import { SaveButton } from '../../nodes/assets/SaveButton'
import { MissingFile } from '../../nodes/bodies/MissingFile'
import { resultOf } from '../../nodes/generation/results'
import { isGltfUrl } from '../../nodes/model3d/gltfFile'
import { Model3DViewer } from '../../nodes/model3d/Model3DViewer'
import { Button, Select, toast } from '../../ui'

interface ResultPreviewProps {
	job: JobRecord
	/** The name for files that the user saves. */
	name: string
}

/** Shows the files that the job has made. The user can save them or put them on the canvas. */
export function ResultPreview({ job, name }: ResultPreviewProps) {
	const View = viewOf(job)
	// A file may be named in several fields of the result. Duplicates have to go, because the URLs
	// are the React keys below.
	const urls = unique([...resultOf(job).assetUrls, ...textsOf([job.result?.dataUrl])])
	// Jobs without files, or with files of a kind that has no viewer, show nothing here.
	if (!View || urls.length === 0) return null
	return (
		<div className="flex flex-wrap gap-x-3 gap-y-4">
			{urls.map((url) => (
				<MadeFile key={url} url={url} View={View} job={job} name={name} />
			))}
		</div>
	)
}

interface ViewProps {
	url: string
	/**
	 * Called when the file can't be loaded.
	 */
	onMissing(): void
}

/** The result of merging or cutting files has a `mediaType`, such as "video". A generated file has a `mimeType`. */
function viewOf({ type, result = {} }: JobRecord): ComponentType<ViewProps> | undefined {
	// `mediaType` wins if both are present, and neither gives an empty string, which leaves the
	// decision to the job's type.
	const media = String(result.mediaType ?? result.mimeType ?? '')
	// The order matters: video is tested before image, so a job of type "image_gen" whose media
	// type is "video/mp4" gets Film. Sound is recognised by the media type alone.
	// "model/gltf-binary" leads to Model, whatever the job's type.
	if (type === 'video_gen' || media.includes('video')) return Film
	if (type === 'image_gen' || media.includes('image')) return Picture
	if (media.includes('audio')) return Sound
	return type === 'threed_gen' || media.includes('model/') ? Model : undefined
}

function MadeFile({ url, View, job, name }: ResultPreviewProps & { url: string; View: ComponentType<ViewProps> }) {
	const { t } = useLocale()
	// Kept for each file, so one missing file doesn't hide the others.
	const [isMissing, setMissing] = useState(false)
	const [isPlacing, setPlacing] = useState(false)
	// The button is busy both while the code is loading and while the file is being placed.
	const place = async () => {
		setPlacing(true)
		// Only loaded now, because it imports the code of all kinds of nodes.
		const { putOnCanvas } = await import('./putOnCanvas')
		await putOnCanvas(job, url)
		setPlacing(false)
	}
	// Saving and placing disappear along with the preview, since both need the file.
	if (isMissing) {
		return (
			<div className="h-28 w-56 rounded-md">
				<MissingFile icon={<FileX />} label={t('records.detail.picture')} why={t('missingFile.here')} />
			</div>
		)
	}
	return (
		<div className="grid max-w-full grid-cols-[minmax(0,auto)] gap-1.5">
			<View url={url} onMissing={() => setMissing(true)} />
			<div className="flex flex-wrap gap-1">
				<SaveButton url={url} name={name} say={toast} />
				<Button look="quiet" busy={isPlacing} onClick={() => void place()}>
					{!isPlacing && <Plus />}
					{t('assetGrid.insertToCanvas')}
				</Button>
			</div>
		</div>
	)
}

function Picture({ url, onMissing }: ViewProps) {
	const { t } = useLocale()
	return <img src={url} alt={t('records.detail.picture')} onError={onMissing} className="max-h-72 rounded-md" />
}

const Film = ({ url, onMissing }: ViewProps) => (
	// biome-ignore lint/a11y/useMediaCaption: nobody has written any
	<video src={url} controls controlsList="nodownload" onError={onMissing} className="max-h-72 rounded-md" />
)

const Sound = ({ url, onMissing }: ViewProps) => (
	// biome-ignore lint/a11y/useMediaCaption: nobody has written any
	<audio src={url} controls controlsList="nodownload" onError={onMissing} className="w-96 max-w-full" />
)

function Model({ url }: ViewProps) {
	const { t } = useLocale()
	// Decided by the URL, because a job's type says nothing about the format of its model.
	return isGltfUrl(url) ? (
		<ModelPreview url={url} />
	) : (
		<p className="text-muted-foreground">{t('records.detail.modelNotPreviewable')}</p>
	)
}

/**
 * Can't collide with a clip, because their indexes begin at 0. It is text because the options of
 * the Select are, and `Number` turns it into -1 for the viewer.
 */
const AT_REST = '-1'

function ModelPreview({ url }: { url: string }) {
	const { t } = useLocale()
	// Filled by the viewer once it knows the model's clips. Until then, and for models without
	// any, there is no Select.
	const [clips, setClips] = useState<string[]>([])
	// The first clip is chosen from the start. Clips are identified by index and not by name, so
	// two with the same name remain distinct.
	const [clip, setClip] = useState('0')
	return (
		<>
			{clips.length > 0 && (
				<Select
					label={t('canvas.model3dClip')}
					value={clip}
					options={[
						{ value: AT_REST, label: t('canvas.model3dRestPose') },
						...clips.map((label, index) => ({ value: String(index), label })),
					]}
					onChange={setClip}
					className="ml-auto max-w-48"
				/>
			)}
			<div className="relative h-72 w-lg max-w-full overflow-hidden rounded-md border bg-background">
				<Model3DViewer url={url} clipIndex={Number(clip)} onClipNames={setClips} />
			</div>
		</>
	)
}
