/*
 * Shows one bucket at a time, as a folder or as search results, and connects the toolbar, grid,
 * preview, import dialog and transfer tray. `useCloudView` supplies what is shown,
 * `useBucketActions` changes the bucket, and `useTransfers` is handed the view's `refresh`. The
 * selection and the preview are kept here as file keys, so they don't depend on positions in the
 * list. Another bucket, folder or query clears both, and a deletion removes only the deleted keys
 * from them.
 */
import { type DragEvent, useCallback, useEffect, useRef, useState } from 'react'
import type { BucketFile, BucketFolder, StorageConfigView } from '#shared'
import { useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { BucketContent } from './BucketContent'
import { CloudPreviewLightbox } from './CloudPreviewLightbox'
import { CloudSearchSummary } from './CloudSearchSummary'
import { CloudToolbar } from './CloudToolbar'
import type { CloudAssetRef } from './cloudAsset'
import { LocalAssetImportDialog } from './LocalAssetImportDialog'
import { Problems } from './Problems'
import { TransferTray } from './TransferTray'
import { useBucketActions } from './useBucketActions'
import { useCloudView } from './useCloudView'
import { useTransfers } from './useTransfers'

export interface BucketBrowserProps {
	/** At least one. */
	configs: readonly StorageConfigView[]
	/**
	 * The owner holds this text, so the browser can't empty it itself and asks through
	 * `onClearQuery`.
	 */
	query?: string
	onClearQuery(): void
	/** `undefined` hides the buttons that insert a file. */
	onInsertAsset?(asset: CloudAssetRef): void
}

/**
 * One shared set, so that clearing a selection that is already `NONE` changes no state.
 */
const NONE: ReadonlySet<string> = new Set()

/** The files of the user's buckets, and what can be done with them. */
export function BucketBrowser({ configs, query = '', onClearQuery, onInsertAsset }: BucketBrowserProps) {
	const { t } = useLocale()
	const view = useCloudView(query)
	const { folder, search, shown, refresh } = view
	const { configId, prefix, setConfigId } = folder
	const { files, urlExpiresAt } = shown
	const bucket = useBucketActions({ configId, prefix })
	const { dismissProblems } = bucket
	const { transfers, active, cancel, clearFinished } = useTransfers(refresh)

	const [selected, setSelected] = useState(NONE)
	// A key and not an index, because the list can change while the preview is open.
	const [previewedKey, setPreviewedKey] = useState<string>()
	const [isImporting, setImporting] = useState(false)
	const [isTrayOpen, setTrayOpen] = useState(true)
	const [isDropTarget, setDropTarget] = useState(false)

	// biome-ignore lint/correctness/useExhaustiveDependencies: another folder or query is another view
	useEffect(() => {
		setSelected(NONE)
		setPreviewedKey(undefined)
		dismissProblems()
	}, [configId, prefix, query, dismissProblems])
	// Changes when a configuration is saved again, added or removed, as the times of all of them
	// are joined.
	const version = configs.map(({ updatedAt }) => updatedAt).join()
	// Starts with the present version, so that the first render doesn't cause a refresh.
	const shownVersion = useRef(version)
	// Has no dependency list, so it runs after every render and returns at once if the version is
	// the same. The new version is noted before `refresh`, or the renders that follow would
	// refresh again.
	useEffect(() => {
		if (shownVersion.current === version) return
		shownVersion.current = version
		refresh()
	})
	// Needs at least one configuration; with an empty list this line throws.
	const firstId = configs[0]!.id
	// `null` means that no bucket has been chosen yet, which is not the same as a chosen one that
	// is gone.
	const isGone = configId !== null && !configs.some(({ id }) => id === configId)
	useEffect(() => {
		// The bucket can't be used any more, so the first one is shown instead.
		if (isGone) setConfigId(firstId)
	}, [isGone, firstId, setConfigId])

	const toggle = useCallback((key: string) => {
		setSelected((before) => {
			const next = new Set(before)
			// `delete` returns false for a key that wasn't there, and only then is it added. With
			// a and b selected, toggling b leaves a, and toggling c gives a, b and c.
			if (!next.delete(key)) next.add(key)
			return next
		})
	}, [])
	const preview = useCallback(({ key }: BucketFile) => setPreviewedKey(key), [])
	// The expiry time belongs to the whole list and not to a file, so it is added here to go along
	// with the file's addresses.
	const insert = useCallback(
		({ key, name, mime, category, url, thumbUrl }: BucketFile) =>
			onInsertAsset?.({ configId: configId ?? '', key, name, mime, category, url, thumbUrl, urlExpiresAt }),
		[onInsertAsset, configId, urlExpiresAt],
	)

	const remove = async (doomed: readonly (BucketFile | BucketFolder)[]) => {
		const removed = await bucket.remove(doomed)
		// Without a result, the selection, the preview and the lists stay as they are.
		if (!removed) return
		const gone = new Set(removed)
		// Only deselects the deleted files, because the user may have selected others meanwhile.
		setSelected((now) => new Set([...now].filter((key) => !gone.has(key))))
		// Closes the preview only if its own file was deleted.
		setPreviewedKey((now) => (now && gone.has(now) ? undefined : now))
		// The search is told which keys are gone, while the folder is loaded again.
		search.forget(gone)
		folder.refresh()
	}
	// -1 if nothing is previewed or the file is no longer in the list. The preview isn't rendered
	// then.
	const previewed = files.findIndex(({ key }) => key === previewedKey)
	const dropped = (event: DragEvent) => {
		// Otherwise the browser would open the dropped file in place of the app.
		event.preventDefault()
		setDropTarget(false)
		// Copies the files at once, because the browser empties `dataTransfer` when the event is
		// over.
		void bucket.uploadFiles([...event.dataTransfer.files])
	}
	return (
		<section
			aria-label={t('assetLibrary.tabs.cloud')}
			onDragOver={(event) => {
				// Dragged text or links are ignored. For files, `preventDefault` is what makes the
				// section accept a drop.
				if (!event.dataTransfer.types.includes('Files')) return
				event.preventDefault()
				setDropTarget(true)
			}}
			onDragLeave={(event) => {
				// This event also arrives when the pointer moves between elements inside the
				// section. The hint goes only if the pointer enters something outside, or nothing
				// at all (`null`).
				if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setDropTarget(false)
			}}
			onDrop={dropped}
			className="relative flex h-full flex-col"
		>
			<CloudToolbar
				configs={configs}
				configId={configId}
				prefix={prefix}
				selectedCount={selected.size}
				busy={bucket.busy}
				isRefreshing={folder.loading}
				onPickConfig={setConfigId}
				onNavigate={folder.navigate}
				onUpload={() => void bucket.pickAndUpload()}
				onImport={() => setImporting(true)}
				onRefresh={refresh}
				onDelete={() => void remove(files.filter(({ key }) => selected.has(key)))}
			/>
			<Problems texts={bucket.problems} onDismiss={dismissProblems} />
			{shown.error && (
				<div className="px-4 pb-2">
					<FailureLine boxed>{shown.error}</FailureLine>
				</div>
			)}
			{search.active && !search.loading && !search.error && (
				<CloudSearchSummary
					count={files.length}
					scanned={search.scanned}
					truncated={search.truncated}
					scope={view.scope}
					onWidenScope={view.widen}
					onClear={onClearQuery}
				/>
			)}
			<div className="min-h-0 flex-1">
				<BucketContent
					view={view}
					query={query}
					selected={selected}
					onToggleSelect={toggle}
					onPreview={preview}
					onInsert={onInsertAsset && insert}
					onDeleteFolder={(folder) => void remove([folder])}
				/>
			</div>
			<TransferTray
				transfers={transfers}
				active={active}
				open={isTrayOpen}
				onToggle={() => setTrayOpen(!isTrayOpen)}
				onCancel={cancel}
				onClearFinished={clearFinished}
			/>
			{isDropTarget && (
				<div className="pointer-events-none absolute inset-2 z-10 grid place-items-center rounded-xl border-2 border-primary border-dashed bg-popover/85 font-medium text-base">
					{t('cloudTab.dropHint', { prefix: prefix || t('cloudTab.dropHint.root') })}
				</div>
			)}
			{previewed >= 0 && (
				<CloudPreviewLightbox
					files={files}
					index={previewed}
					configId={configId}
					onIndexChange={(index) => setPreviewedKey(files[index]?.key)}
					onClose={() => setPreviewedKey(undefined)}
					onDownload={({ key, name }) => void bucket.download(key, name)}
					onDelete={(file) => void remove([file])}
					onInsert={onInsertAsset && insert}
				/>
			)}
			{isImporting && (
				<LocalAssetImportDialog
					prefix={prefix}
					configId={configId}
					onClose={() => setImporting(false)}
					onUploaded={folder.refresh}
				/>
			)}
		</section>
	)
}
