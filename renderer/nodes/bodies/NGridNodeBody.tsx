/*
 * Lets the user write a prompt and start a job that composes the pictures wired into the node. The
 * picture count and the job's request both come from `buildNGridRequest`, so the button is
 * disabled exactly when the request would hold no pictures. Progress and failure are read back
 * from the node itself.
 */
import { useCanvas } from '../../canvas/store'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Button, keepFocus } from '../../ui'
import { findComposer } from '../generation/findComposer'
import { isRunning, runJobInNode } from '../generation/runs'
import { buildNGridRequest } from '../jobs/composerRequests'
import { useRunner } from '../models'
import { takeDraft } from '../overlay/promptState'
import { KeepEvents } from './KeepEvents'
import { NodeFailure } from './NodeFailure'
import { PromptArea } from './PromptArea'

/**
 * Runs inside `runJobInNode`, which supplies the node, the board and the job's id. The request is
 * built first, because the choice of provider and model depends on its pictures.
 */
const compose: Parameters<typeof runJobInNode>[1] = async (node, board, jobId) => {
	const request = buildNGridRequest(node, board)
	const { providerId, model } = await findComposer(node, board, request.refAssetUrls)
	return ipcClient.gen.ngridImage.invoke({ ...request, providerId, model, jobId, nodeId: node.id })
}

/** Makes one picture from the pictures that are wired into the node. The result becomes a new node beside it. */
export function NGridNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	// Loads the providers and routes, because `count` depends on how many pictures the node's model takes.
	useRunner('image-to-image')
	const count = useCanvas((board) => buildNGridRequest(node, board).refAssetUrls.length)
	const isBusy = isRunning(node)
	const start = () => {
		// The draft has to be stored in the node before the job starts, or the request could be
		// built from the older prompt.
		takeDraft(node.id)
		void runJobInNode(node.id, compose)
	}

	return (
		<KeepEvents className="flex h-full flex-col gap-2">
			<PromptArea node={node} placeholder={t('ngrid.placeholder')} />
			<div className="flex items-center justify-between gap-2">
				<Button look="primary" busy={isBusy} disabled={count === 0} onMouseDown={keepFocus} onClick={start}>
					{t(isBusy ? 'ngrid.composing' : 'ngrid.compose')}
				</Button>
				<span className="truncate text-muted-foreground text-xs">{t('ngrid.references', { count })}</span>
			</div>
			<NodeFailure node={node} />
		</KeepEvents>
	)
}
