/*
 * Draws the toolbar above the open folder: a choice of bucket if there are several, the path as a
 * row of buttons, and the actions. The folder, the selection and the busy state come from the
 * parent, which also carries out the actions through callbacks. `NewFolderButton` is the
 * exception: it keeps its own draft, creates the folder itself and then calls the parent's
 * `onRefresh`, so that the new folder is listed.
 */
import { ChevronRight, FolderPlus, HardDriveUpload, RefreshCw, Trash2, Upload } from 'lucide-react'
import { type FormEvent, Fragment, type ReactNode, useState } from 'react'
import { cn, type StorageConfigView } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import {
	Button,
	ErrorLine,
	IconButton,
	type IconButtonProps,
	Input,
	Popover,
	PopoverContent,
	PopoverTrigger,
	Select,
} from '../../ui'
import { prefixBreadcrumbs } from './cloudAsset'

const MAX_FOLDER_NAME_LENGTH = 100

interface CloudToolbarProps {
	configs: readonly StorageConfigView[]
	/**
	 * If it is null or no longer among the configs, the select shows the first one.
	 */
	configId: string | null
	prefix: string
	selectedCount: number
	/**
	 * Blocks upload, import, new folder and delete. Refreshing stays possible meanwhile.
	 */
	busy: boolean
	isRefreshing: boolean
	onPickConfig(id: string): void
	onNavigate(prefix: string): void
	onUpload(): void
	onImport(): void
	onRefresh(): void
	onDelete(): void
}

/** Shows the path of the open folder, and the buttons for what can be done in it. */
export function CloudToolbar(props: CloudToolbarProps) {
	const { configs, configId, prefix, selectedCount, busy, isRefreshing } = props
	const { t } = useLocale()
	// The last entry is the open folder, so its button is disabled. An entry without a label gets
	// the label of the root. Inside the loop, `prefix` is that of the entry and hides the
	// toolbar's own.
	const folders = prefixBreadcrumbs(prefix)
	return (
		<div className="flex flex-wrap items-center gap-1.5 px-4 pt-3 pb-2">
			{configs.length > 1 && (
				<Select
					label={t('storage.bucket.label')}
					value={configs.find(({ id }) => id === configId)?.id ?? configs[0]!.id}
					options={configs.map(({ id, kind, name }) => ({ value: id, label: `${kind.toUpperCase()} · ${name}` }))}
					onChange={props.onPickConfig}
					className="mr-1 w-auto max-w-56"
				/>
			)}
			<nav aria-label={t('cloudTab.path')} className="flex min-w-0 flex-1 flex-wrap items-center gap-0.5">
				{folders.map(({ label = t('cloudTab.root'), prefix }, index) => (
					<Fragment key={prefix}>
						{index > 0 && <ChevronRight aria-hidden className="size-3.5 text-muted-foreground" />}
						<button
							type="button"
							disabled={index === folders.length - 1}
							onClick={() => props.onNavigate(prefix)}
							className="max-w-44 truncate rounded-sm px-1.5 py-0.5 text-muted-foreground hover:text-foreground disabled:font-semibold disabled:text-foreground"
						>
							{label}
						</button>
					</Fragment>
				))}
			</nav>
			{selectedCount > 0 && (
				<Button look="danger" size="md" busy={busy} onClick={props.onDelete}>
					{!busy && <Trash2 />}
					{t('cloudTab.toolbar.delete', { count: selectedCount })}
				</Button>
			)}
			<ToolbarButton icon={<Upload />} label={t('cloudTab.toolbar.upload')} disabled={busy} onClick={props.onUpload} />
			<ToolbarButton
				icon={<HardDriveUpload />}
				label={t('cloudTab.toolbar.importGenerated')}
				disabled={busy}
				onClick={props.onImport}
			/>
			<NewFolderButton configId={configId} prefix={prefix} disabled={busy} onCreated={props.onRefresh} />
			<ToolbarButton
				icon={<RefreshCw />}
				label={t('cloudTab.toolbar.refresh')}
				spinning={isRefreshing}
				onClick={props.onRefresh}
			/>
		</div>
	)
}

interface ToolbarButtonProps extends Omit<IconButtonProps, 'children'> {
	icon: ReactNode
	/** The icon turns. */
	spinning?: boolean
}

/**
 * The span turns and not the button, so the button's background and outline stay still.
 */
const ToolbarButton = ({ icon, spinning, ...rest }: ToolbarButtonProps) => (
	<IconButton {...rest}>
		<span className={cn('flex', spinning && 'animate-spin')}>{icon}</span>
	</IconButton>
)

interface NewFolderButtonProps {
	configId: string | null
	prefix: string
	disabled: boolean
	onCreated(): void
}

function NewFolderButton({ configId, prefix, disabled, onCreated }: NewFolderButtonProps) {
	const { t } = useLocale()
	const [isOpen, setOpen] = useState(false)
	// Lives outside the popover's content, so a name typed halfway is still there after the
	// popover was closed and opened again.
	const [name, setName] = useState('')
	// The steps after the call run only if it succeeds. If it fails, the popover stays open with
	// the name in it and the error below, ready for another try. Outer spaces are cut off, so `
	// Films ` creates `Films`.
	const creating = useAction(async () => {
		await ipcClient.storage.createFolder.invoke({ configId: configId ?? undefined, prefix, name: name.trim() })
		setOpen(false)
		setName('')
		onCreated()
	})
	const submit = (event: FormEvent) => {
		// Without this the browser would submit the form itself and load the page anew.
		event.preventDefault()
		// Enter in the field submits as well, so the check is repeated here and not left to the
		// button. A second submit during a running call does nothing.
		if (name.trim() && !creating.isRunning) creating.run()
	}
	return (
		<Popover open={isOpen} onOpenChange={setOpen}>
			<PopoverTrigger>
				<ToolbarButton icon={<FolderPlus />} label={t('cloudTab.toolbar.newFolder')} disabled={disabled} />
			</PopoverTrigger>
			<PopoverContent align="end" className="w-72">
				<form onSubmit={submit} className="grid gap-2">
					<Input
						autoFocus
						value={name}
						maxLength={MAX_FOLDER_NAME_LENGTH}
						placeholder={t('cloudTab.prompt.newFolder')}
						aria-label={t('cloudTab.prompt.newFolder')}
						onChange={(event) => setName(event.target.value)}
					/>
					{creating.error && <ErrorLine>{creating.error}</ErrorLine>}
					<Button type="submit" look="primary" busy={creating.isRunning} disabled={!name.trim()}>
						{t('cloudTab.toolbar.newFolder')}
					</Button>
				</form>
			</PopoverContent>
		</Popover>
	)
}
