import type { Board } from '#shared'
import { boardSvgToPng } from '../../canvas/export/boardPicture'
import { offerDownload } from '../../canvas/export/offerDownload'
import { buildWorkflowShare, serializeWorkflow, toSharedWorkflowFile } from '../../canvas/export/workflowShare'

export interface SavedShare {
	/** Of the workflow file. */
	sha256: string
	paths: string[]
}

/** Saves the board for a gallery, with a picture that shows no more than the file tells. */
export async function downloadShare(board: Board, title: string): Promise<SavedShare> {
	const { nodes, edges, layers } = toSharedWorkflowFile(board, title)
	const picture = (await boardSvgToPng(nodes, edges, layers)) ?? ''
	const { workflow, snapshot, sha256 } = await buildWorkflowShare(board, title, picture)
	const name = `gallery-share-${Date.now()}`
	const text = new Blob([serializeWorkflow(workflow)], { type: 'application/json' })
	const paths = [await offerDownload(`${name}.workflow.json`, text)]
	if (snapshot) paths.push(await offerDownload(`${name}.png`, await (await fetch(snapshot)).blob()))
	return { sha256, paths }
}
