/*
 * Decides what the cloud tab shows from the user's storage configs. A usable config leads to
 * `BucketBrowser`; without one there is an error, nothing while loading, or a hint with a button
 * that opens the settings.
 */
import { CloudUpload, Settings } from 'lucide-react'
import { useRef } from 'react'
import { useStorageConfigs } from '../../core/cloudStorage/useStorageConfigs'
import { useLocale } from '../../core/locale'
import { openSettings } from '../../frame/windows/openSettings'
import { Button, EmptyState, ErrorLine } from '../../ui'
import { BucketBrowser, type BucketBrowserProps } from './BucketBrowser'

interface CloudStorageBrowserProps extends Omit<BucketBrowserProps, 'configs'> {
	/** No bucket is read until this was true for the first time. */
	visible: boolean
}

/** The user's own buckets, or how to get one. */
export function CloudStorageBrowser({ visible, ...browser }: CloudStorageBrowserProps) {
	const { t } = useLocale()
	const { configs, loading, error } = useStorageConfigs()
	// `BucketBrowser` gets just these, and at least one of them.
	const usable = configs.filter(({ enabled, hasSecret }) => enabled && hasSecret)
	// Once true, it stays true, so hiding the tab keeps the browser mounted with its state. A ref
	// is enough, because it is set and read in the same render.
	const wasShown = useRef(false)
	wasShown.current ||= visible

	// Comes before the error and loading checks, so configs that are already known stay in use
	// during either.
	if (usable.length > 0) return wasShown.current && <BucketBrowser configs={usable} {...browser} />
	if (error) {
		return (
			<div className="p-4">
				<ErrorLine boxed>{error}</ErrorLine>
			</div>
		)
	}
	// Keeps the hint from flashing up before the configs are known.
	if (loading) return null
	return (
		<EmptyState
			icon={<CloudUpload />}
			title={t('cloudTab.empty.title')}
			detail={t('cloudTab.empty.note')}
			action={
				<Button look="primary" onClick={() => openSettings('cloud_storage')}>
					<Settings />
					{t('cloudTab.empty.action')}
				</Button>
			}
			className="h-full"
		/>
	)
}
