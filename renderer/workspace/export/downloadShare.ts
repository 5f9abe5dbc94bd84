import type { Board } from '#shared'
import { boardSvgToPng } from '../../canvas/export/boardPicture'
import { saveToDownloads } from '../../canvas/export/saveToDownloads'
import { buildWorkflowShare, serializeWorkflow, toSharedWorkflowFile } from '../../canvas/export/workflowShare'

export interface SavedShare {
	/** The hash of the workflow file. */
	sha256: string
	paths: string[]
}

/**
 * Saves the board as a file for a gallery, and a picture of it. The picture is drawn from what is in that file, so it
 * doesn't show the private texts that were removed there.
 */
export async function downloadShare(board: Board, title: string): Promise<SavedShare> {
	const { nodes, edges, layers } = toSharedWorkflowFile(board, title)
	const picture = (await boardSvgToPng(nodes, edges, layers)) ?? ''
	const { workflow, snapshot, sha256 } = await buildWorkflowShare(board, title, picture)
	const name = `gallery-share-${Date.now()}`
	const text = new Blob([serializeWorkflow(workflow)], { type: 'application/json' })
	const paths = [await saveToDownloads(`${name}.workflow.json`, text)]
	if (snapshot) paths.push(await saveToDownloads(`${name}.png`, await (await fetch(snapshot)).blob()))
	return { sha256, paths }
}
