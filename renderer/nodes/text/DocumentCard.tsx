/*
 * Shows the document held by a text node: its type, name and size, with buttons to remove it,
 * upload another one or go back to the menu. The state of an upload comes from `useNodeUpload` by
 * the node's id, so the card shows progress and errors without keeping any state itself.
 */
import { X } from 'lucide-react'
import type { CanvasNode } from '#shared'
import { useLocale } from '../../core/locale'
import { Badge, Button, ErrorLine, IconButton } from '../../ui'
import { useNodeUpload } from '../assets/nodeUploads'
import { KeepEvents } from '../bodies/KeepEvents'
import { textOf } from '../nodeFields'
import { pickTextNodeFile } from './pickTextNodeFile'
import { openTextMenu, removeDocument } from './textModes'

export function DocumentCard({ node }: { node: CanvasNode }) {
	// The default lets a node without `data` be drawn too: the badge then says DOC, the name is
	// the node's label, and a general text takes the place of the size.
	const { id, data = {}, label } = node
	const { t } = useLocale()
	// An error is shown between the document's details and the buttons, so a failed upload doesn't
	// hide the document.
	const { isBusy, error } = useNodeUpload(id)
	const name = textOf(data.fileName) ?? label
	return (
		<div className="flex h-full flex-col justify-between gap-1 overflow-y-auto text-sm">
			<div className="flex items-center gap-2.5">
				<Badge>{textOf(data.fileType) ?? 'DOC'}</Badge>
				<div className="min-w-0 flex-1">
					<div className="truncate font-medium" title={name}>
						{name}
					</div>
					<div className="truncate text-muted-foreground text-xs">
						{t('textBody.docUploaded', { size: textOf(data.fileSize) ?? t('textBody.docFallback') })}
					</div>
				</div>
				<KeepEvents>
					<IconButton size="sm" label={t('textBody.removeDoc')} onClick={() => removeDocument(id)}>
						<X />
					</IconButton>
				</KeepEvents>
			</div>
			{error && <ErrorLine className="text-xs">{error}</ErrorLine>}
			<KeepEvents className="flex justify-between">
				<Button look="quiet" size="sm" busy={isBusy} onClick={() => void pickTextNodeFile(id)}>
					{t(isBusy ? 'textBody.upload.busy' : 'textBody.upload.reupload')}
				</Button>
				<Button look="quiet" size="sm" onClick={() => openTextMenu(id)}>
					{t('textBody.menu.gear')}
				</Button>
			</KeepEvents>
		</div>
	)
}
