import { CloudUpload, FolderOpen, SearchX, Settings } from 'lucide-react'
import { type DragEvent, useCallback, useEffect, useRef, useState } from 'react'
import type { BucketFile } from '#shared'
import { useStorageConfigs } from '../../core/cloudStorage/useStorageConfigs'
import { useLocale } from '../../core/locale'
import { openSettings } from '../../frame/windows/openSettings'
import { Button, EmptyState, ErrorLine, Spinner } from '../../ui'
import { CloudFileGrid } from './CloudFileGrid'
import { CloudPreviewLightbox } from './CloudPreviewLightbox'
import { CloudSearchSummary } from './CloudSearchSummary'
import { CloudToolbar } from './CloudToolbar'
import type { CloudAssetRef } from './cloudAsset'
import { LocalAssetImportDialog } from './LocalAssetImportDialog'
import { TransferTray } from './TransferTray'
import { useBucketActions } from './useBucketActions'
import { useCloudListing } from './useCloudListing'
import { useCloudSearch } from './useCloudSearch'
import { useTransfers } from './useTransfers'

interface CloudStorageBrowserProps {
	/** Nothing is asked of a bucket before it is first shown. */
	visible: boolean
	query?: string
	onClearQuery(): void
	/** Without it nothing offers to insert. */
	onInsertAsset?(asset: CloudAssetRef): void
}

const NONE: ReadonlySet<string> = new Set()

/** The user's own buckets: a folder at a time, or what a search finds. */
export function CloudStorageBrowser({ visible, query = '', onClearQuery, onInsertAsset }: CloudStorageBrowserProps) {
	const { t } = useLocale()
	const { configs, loading: areConfigsLoading, error: configsError } = useStorageConfigs()
	const usable = configs.filter(({ enabled, hasSecret }) => enabled && hasSecret)
	const wasShown = useRef(false)
	wasShown.current ||= visible
	const enabled = wasShown.current && usable.length > 0

	const listing = useCloudListing(enabled)
	const { configId, prefix, refresh, setConfigId } = listing
	const [isWidened, setWidened] = useState(false)
	const search = useCloudSearch({ enabled, configId, prefix: isWidened ? '' : prefix, query })
	const isWhole = isWidened || prefix === ''
	const shown = search.active ? search : listing
	const { files } = shown
	const bucket = useBucketActions({ configId, prefix })
	const { dismissProblems } = bucket
	const refreshAll = () => {
		refresh()
		search.refresh()
	}
	const { transfers, active, cancel, clearFinished } = useTransfers(refreshAll)

	const [selected, setSelected] = useState(NONE)
	const [previewedKey, setPreviewedKey] = useState<string>()
	const [isImporting, setImporting] = useState(false)
	const [isTrayOpen, setTrayOpen] = useState(true)
	const [isDropTarget, setDropTarget] = useState(false)

	const isBlank = query.trim() === ''
	// biome-ignore lint/correctness/useExhaustiveDependencies: another folder or query is another view
	useEffect(() => {
		setSelected(NONE)
		setPreviewedKey(undefined)
		dismissProblems()
	}, [configId, prefix, query, dismissProblems])
	// biome-ignore lint/correctness/useExhaustiveDependencies: so is the scope of a search in it
	useEffect(() => setWidened(false), [configId, prefix, isBlank])
	const [firstUsable] = usable
	const isGone = configId !== null && !areConfigsLoading && !usable.some(({ id }) => id === configId)
	useEffect(() => {
		// It was deleted or switched off in the settings meanwhile.
		if (isGone && firstUsable) setConfigId(firstUsable.id)
	}, [isGone, firstUsable, setConfigId])

	const toggle = useCallback((key: string) => {
		setSelected((before) => {
			const next = new Set(before)
			if (!next.delete(key)) next.add(key)
			return next
		})
	}, [])
	const preview = useCallback(({ key }: BucketFile) => setPreviewedKey(key), [])
	const { urlExpiresAt } = shown
	const insert = useCallback(
		({ key, name, mime, category, url, thumbUrl }: BucketFile) =>
			onInsertAsset?.({ configId: configId ?? '', key, name, mime, category, url, thumbUrl, urlExpiresAt }),
		[onInsertAsset, configId, urlExpiresAt],
	)
	const onInsert = onInsertAsset && insert

	const remove = async (keys: readonly string[]) => {
		const gone = await bucket.remove(keys)
		if (!gone) return
		setSelected(NONE)
		setPreviewedKey(undefined)
		search.forget(gone)
		refresh()
	}

	if (usable.length === 0 && configsError) {
		return (
			<div className="p-4">
				<ErrorLine boxed>{configsError}</ErrorLine>
			</div>
		)
	}
	if (!areConfigsLoading && usable.length === 0) {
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

	const isEmpty = search.active ? files.length === 0 : listing.isEmpty
	const isWaiting = shown.loading && files.length === 0 && (search.active || listing.folders.length === 0)
	const loadMoreButton = shown.cursor !== null && (
		<LoadMore
			key={shown.cursor}
			isAutomatic={!isEmpty}
			busy={shown.loadingMore}
			label={t(search.active ? 'cloudTab.folder.continueSearch' : 'cloudTab.folder.loadMore')}
			onLoad={shown.loadMore}
		/>
	)
	const previewed = files.findIndex(({ key }) => key === previewedKey)
	const dropped = (event: DragEvent) => {
		event.preventDefault()
		setDropTarget(false)
		void bucket.uploadFiles([...event.dataTransfer.files])
	}
	return (
		<section
			aria-label={t('assetLibrary.tabs.cloud')}
			onDragOver={(event) => {
				if (!event.dataTransfer.types.includes('Files')) return
				event.preventDefault()
				setDropTarget(true)
			}}
			onDragLeave={(event) => {
				if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setDropTarget(false)
			}}
			onDrop={dropped}
			className="relative flex h-full flex-col"
		>
			<CloudToolbar
				configs={usable}
				configId={configId}
				prefix={prefix}
				selectedCount={selected.size}
				busy={bucket.busy}
				isRefreshing={listing.loading}
				onPickConfig={setConfigId}
				onNavigate={listing.navigate}
				onUpload={() => void bucket.pickAndUpload()}
				onImport={() => setImporting(true)}
				onRefresh={refreshAll}
				onDelete={() => void remove([...selected])}
			/>
			<Problems texts={bucket.problems} onDismiss={dismissProblems} />
			{shown.error && (
				<div className="px-4 pb-2">
					<ErrorLine boxed>{shown.error}</ErrorLine>
				</div>
			)}
			{search.active && !search.loading && !search.error && (
				<CloudSearchSummary
					count={files.length}
					scanned={search.scanned}
					truncated={search.truncated}
					scope={isWidened ? null : prefix}
					onWidenScope={isWhole ? undefined : () => setWidened(true)}
					onClear={onClearQuery}
				/>
			)}
			<div className="min-h-0 flex-1">
				{isWaiting ? (
					<EmptyState
						icon={<Spinner />}
						title={t(search.active ? 'cloudTab.search.searching' : 'cloudTab.search.loading')}
						className="h-full"
					/>
				) : shown.error && files.length === 0 ? null : search.active && isEmpty ? (
					<EmptyState
						icon={<SearchX />}
						title={t('cloudTab.search.noMatch', { query: query.trim() })}
						detail={
							!search.truncated && t(isWhole ? 'cloudTab.search.bucketEmptyHint' : 'cloudTab.search.folderEmptyHint')
						}
						action={loadMoreButton}
						className="h-full"
					/>
				) : isEmpty ? (
					<EmptyState
						icon={<FolderOpen />}
						title={t('cloudTab.folder.empty')}
						detail={t('cloudTab.folder.dropHint')}
						className="h-full"
					/>
				) : (
					<CloudFileGrid
						// Another folder starts at its top.
						key={`${configId} ${prefix} ${search.active}`}
						folders={search.active ? [] : listing.folders}
						files={files}
						selected={selected}
						onOpenFolder={listing.navigate}
						onToggleSelect={toggle}
						onPreview={preview}
						onInsert={onInsert}
						showPath={search.active}
						after={loadMoreButton}
					/>
				)}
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
					onDelete={({ key }) => void remove([key])}
					onInsert={onInsert}
				/>
			)}
			{isImporting && (
				<LocalAssetImportDialog
					prefix={prefix}
					configId={configId}
					onClose={() => setImporting(false)}
					onUploaded={refresh}
				/>
			)}
		</section>
	)
}

const MOST_PROBLEMS = 3

function Problems({ texts, onDismiss }: { texts: readonly string[]; onDismiss(): void }) {
	const { t } = useLocale()
	if (texts.length === 0) return null
	const more = texts.length - MOST_PROBLEMS
	return (
		<div className="flex items-start gap-2 px-4 pb-2">
			<div className="grid flex-1 gap-1">
				{texts.slice(0, MOST_PROBLEMS).map((text) => (
					<ErrorLine key={text} className="whitespace-pre-line">
						{text}
					</ErrorLine>
				))}
				{more > 0 && (
					<span className="text-muted-foreground text-xs">{t('cloudTab.moreProblems', { count: more })}</span>
				)}
			</div>
			<Button size="sm" look="quiet" onClick={onDismiss}>
				{t('common.close')}
			</Button>
		</div>
	)
}

interface LoadMoreProps {
	/** Also loads as soon as it comes into sight. */
	isAutomatic: boolean
	busy: boolean
	label: string
	onLoad(): void
}

/** Made anew for each page: one that stays in sight goes on. */
function LoadMore({ isAutomatic, busy, label, onLoad }: LoadMoreProps) {
	const place = useRef<HTMLDivElement>(null)
	const latest = useRef(onLoad)
	latest.current = onLoad
	useEffect(() => {
		if (!isAutomatic || !place.current) return
		const observer = new IntersectionObserver((entries) => {
			if (entries.some(({ isIntersecting }) => isIntersecting)) latest.current()
		})
		observer.observe(place.current)
		return () => observer.disconnect()
	}, [isAutomatic])
	return (
		<div ref={place} className="flex justify-center pt-4">
			<Button busy={busy} onClick={onLoad}>
				{label}
			</Button>
		</div>
	)
}
