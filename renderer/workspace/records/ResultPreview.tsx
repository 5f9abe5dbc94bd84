import { useState } from 'react'
import { type JobRecord, textsOf, unique } from '#shared'
import { useLocale } from '../../core/locale'
import { isGltfUrl } from '../../nodes/model3d/gltfFile'
import { Model3DViewer } from '../../nodes/model3d/Model3DViewer'
import { Select } from '../../ui'

interface ResultPreviewProps {
	type: string
	result: NonNullable<JobRecord['result']>
}

/** What the job has made, to look at. */
export function ResultPreview({ type, result }: ResultPreviewProps) {
	const { t } = useLocale()
	const url = [result.assetUrl, result.dataUrl].find((source) => typeof source === 'string')
	const media = String(result.mimeType ?? '')
	if (!url) return null
	if (type === 'video_gen' || media.includes('video'))
		// biome-ignore lint/a11y/useMediaCaption: nobody has written any
		return <video src={url} controls controlsList="nodownload" className="max-h-72 rounded-md" />
	if (type === 'image_gen' || media.includes('image')) {
		return (
			<div className="flex flex-wrap gap-2">
				{unique([url as string, ...textsOf(result.assetUrls)]).map((picture) => (
					<img key={picture} src={picture} alt={t('records.detail.picture')} className="max-h-72 rounded-md" />
				))}
			</div>
		)
	}
	if (media.includes('audio'))
		// biome-ignore lint/a11y/useMediaCaption: nobody has written any
		return <audio src={url} controls controlsList="nodownload" className="w-full" />
	if (type !== 'threed_gen' && !media.includes('model/')) return null
	return isGltfUrl(url) ? (
		<ModelPreview url={url} />
	) : (
		<p className="text-muted-foreground">{t('records.detail.modelNotPreviewable')}</p>
	)
}

const AT_REST = '-1'

function ModelPreview({ url }: { url: string }) {
	const { t } = useLocale()
	const [clips, setClips] = useState<string[]>([])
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
			<div className="relative h-72 overflow-hidden rounded-md border bg-background">
				<Model3DViewer url={url} clipIndex={Number(clip)} onClipNames={setClips} />
			</div>
		</>
	)
}
