/*
 * Finds out whether a node's file was generated or uploaded and shows the result as lines for the
 * info popover. A job record found by the file's address decides first; without one, `showsUpload`
 * judges by the node's data. The words the user typed can be sent back to the prompt through
 * `changePrompt`.
 */
import { Undo2 } from 'lucide-react'
import type { CanvasNode } from '#shared'
import { queryOf, useAnswer } from '../../../core/answers'
import { ipcClient } from '../../../core/ipcClient'
import { knownName, useLocale } from '../../../core/locale'
import { Button } from '../../../ui'
import type { UploadKind } from '../../assets/mediaFiles'
import { generationOf, kindOfNode, kindOfType } from '../../kinds/nodeKinds'
import { textOf, textsOf } from '../../nodeFields'
import { changePrompt } from '../promptState'
import { FactLine } from './InfoButton'

interface OriginFactsProps {
	node: CanvasNode
	kind: UploadKind
}

/** Whether the node shows an uploaded file, judging by its data. Always `true` for types that generate nothing. */
export function showsUpload({ type, data = {} }: CanvasNode, kind: UploadKind): boolean {
	if (!generationOf(kindOfType(type))) return true
	const uploadedId = data[`${kind}FileId`]
	const shownId = textsOf(data.fileIds)[0] ?? data.fileId
	// With `imageFileId` `'mine'`, `fileIds` `['made']` and a prompt, the result is `false`,
	// because another file is shown. Without the prompt the same node gives `true`.
	return uploadedId !== undefined && (uploadedId === shownId || !textOf(data.prompt))
}

/**
 * Tells whether the shown file was generated, and by which model and prompt. These come from the job record, as long as
 * it exists.
 */
export function OriginFacts({ node, kind }: OriginFactsProps) {
	const { t } = useLocale()
	const url = textsOf(node.data?.assetUrls)[0] ?? textOf(node.data?.[`${kind}Url`])
	const { data: found, isPending } = useAnswer({
		...queryOf(ipcClient.jobs.list, { assetUrl: url, limit: 1 }),
		enabled: url !== undefined,
	})
	const status = t(`node.overlay.${kind}.info.status`)
	// No request is made without an address, so this case is settled before `isPending` is looked
	// at.
	if (!url) return <FactLine name={status} value={t('node.overlay.audio.info.status.pending')} />
	// Without this wait the lines below would judge by the node's data and might change their
	// answer a moment later.
	if (isPending) return <FactLine name={status} value="…" />
	const [job] = found?.rows ?? []
	// Only these words can be put back. `prompt` is merely shown when they are missing, as it may
	// hold more than the user typed.
	const typed = textOf(job?.input.typedPrompt)
	const words = typed ?? textOf(job?.input.prompt)
	// A failed request leaves `found` undefined and is treated like a missing record.
	const isGenerated = job || !showsUpload(node, kind)
	return (
		<>
			<FactLine name={status} value={t(`node.overlay.audio.info.status.${isGenerated ? 'generated' : 'uploaded'}`)} />
			{job?.modelId && <FactLine name={t('node.overlay.origin.model')} value={knownName(job.modelId)} />}
			{words && (
				<div className="col-span-2 grid gap-1.5">
					<dt className="text-muted-foreground">{t('node.overlay.origin.words')}</dt>
					<dd className="max-h-32 overflow-y-auto whitespace-pre-wrap break-words">{words}</dd>
				</div>
			)}
			{typed && job?.type === generationOf(kindOfNode(node))?.jobType && (
				<dd className="col-span-2">
					<Button size="sm" className="w-full" onClick={() => changePrompt(node.id, { putBack: typed })}>
						<Undo2 />
						{t('node.overlay.origin.putBack')}
					</Button>
				</dd>
			)}
		</>
	)
}
