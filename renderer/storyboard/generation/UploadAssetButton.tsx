import { Upload } from 'lucide-react'
import { useLocale } from '../../app/locale'
import { useAction } from '../../app/useAction'
import { pickFile } from '../../nodes/assets/pickFile'
import { uploadFileAsAsset } from '../../nodes/assets/uploadFileAsAsset'
import { Button, ErrorLine } from '../../ui'

interface UploadAssetButtonProps {
	/** Such as "image/*". */
	accept: string
	label: string
	title?: string
	className?: string
	onUploaded(assetUrl: string): void
}

/** Takes a file from the computer into the app. */
export function UploadAssetButton({ accept, label, title = label, className, onUploaded }: UploadAssetButtonProps) {
	const { t } = useLocale()
	const upload = useAction(async (file: File) => onUploaded((await uploadFileAsAsset(file)).assetUrl))
	const choose = async () => {
		const file = await pickFile(accept)
		if (file) upload.run(file)
	}
	return (
		<div className={className}>
			<Button busy={upload.isRunning} data-tooltip={title} onClick={() => void choose()}>
				{!upload.isRunning && <Upload aria-hidden />}
				{upload.isRunning ? t('uploadMedia.uploading') : label}
			</Button>
			{upload.error && <ErrorLine className="mt-1 text-xs">{upload.error}</ErrorLine>}
		</div>
	)
}
