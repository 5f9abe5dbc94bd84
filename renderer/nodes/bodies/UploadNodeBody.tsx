import { Upload } from 'lucide-react'
import { useLocale } from '../../app/locale'
import type { NodeBodyProps } from '../../canvas/registry/nodeUi'
import { Button, ErrorLine } from '../../ui'
import { useNodeUpload } from '../assets/nodeUploads'
import { uploadAnything } from '../assets/uploadIntoNode'
import { KeepEvents } from './KeepEvents'

/** Takes a file, and becomes the node that shows it. */
export function UploadNodeBody({ node: { id } }: NodeBodyProps) {
	const { t } = useLocale()
	const { isBusy, error } = useNodeUpload(id)
	return (
		<div className="flex h-full flex-col items-center justify-center gap-2.5">
			<KeepEvents>
				<Button busy={isBusy} onClick={() => void uploadAnything(id)}>
					{!isBusy && <Upload />}
					{t(isBusy ? 'canvas.uploading' : 'canvas.upload')}
				</Button>
			</KeepEvents>
			{error && <ErrorLine>{error}</ErrorLine>}
		</div>
	)
}
