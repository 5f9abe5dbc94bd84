import { Upload } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { pickFile } from '../../nodes/assets/pickFile'
import { acceptedTypeOf, uploadFileAsAsset } from '../../nodes/assets/uploadFileAsAsset'
import { Button, ErrorLine } from '../../ui'

interface UploadAssetButtonProps {
	accept: 'image/*' | 'video/*'
	label: string
	title?: string
	className?: string
	onUploaded(assetUrl: string): void
}

/** Uploads a picture or a film from the computer. */
export function UploadAssetButton({ accept, label, title = label, className, onUploaded }: UploadAssetButtonProps) {
	const { t } = useLocale()
	const upload = useAction(async (file: File) => {
		if (!(await fits(file, accept))) throw new Error(t('uploadMedia.unusable', { name: file.name }))
		onUploaded((await uploadFileAsAsset(file)).assetUrl)
	})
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

/**
 * Returns `false` for a file of the wrong kind, because file dialogs let the user choose any file, and for a broken
 * picture. Films are not tried out, because other programs may play those that the app can't. Files that the app can't
 * use at all are refused by `uploadFileAsAsset`.
 */
async function fits(file: File, accept: UploadAssetButtonProps['accept']): Promise<boolean> {
	const type = await acceptedTypeOf(file)
	if (type && !type.startsWith(accept.slice(0, -1))) return false
	return !type || accept === 'video/*' || (await canBeShown(file))
}

async function canBeShown(file: File): Promise<boolean> {
	const picture = new Image()
	picture.src = URL.createObjectURL(file)
	try {
		await picture.decode()
		return true
	} catch {
		return false
	} finally {
		URL.revokeObjectURL(picture.src)
	}
}
