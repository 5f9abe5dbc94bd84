/*
 * Offers three downloads of the board, a share for a gallery and an import that replaces the
 * board. Each option hands an async action to `ExportOption`, which shows progress and the reason
 * of a failure, so the actions here just throw. They read the board anew through `readBoard`,
 * while the rendered `board` serves the hints on what a file leaves out. Downloads close the
 * window when they are done; a share keeps it open for its result, and an import does so if
 * something is missing.
 */
import { Braces, FileUp, Image, PenTool, Share2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { Board } from '#shared'
import { downloadBoardJson } from '../../canvas/export/boardJson'
import { downloadBoardPng, downloadBoardSvg } from '../../canvas/export/boardPicture'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { closeAndShow, closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { pickFile } from '../../nodes/assets/pickFile'
import { followDrafts, withDraft } from '../../nodes/overlay/promptState'
import { Button, ErrorLine } from '../../ui'
import { countFiles, type FileCount } from './countFiles'
import { downloadShare, type SavedShare } from './downloadShare'
import { ExportOption, scrollToIt } from './ExportOption'
import { importBoardFile } from './importBoardFile'
import { hasStoryboard, showsMissingStoryboard } from './storyboardOf'

/**
 * How much of the share's hash is shown as its pin; an ellipsis stands for the rest.
 */
const SHOWN_DIGITS = 12

/** Exports the board as files, and imports a file as the board. */
export function ExportWindow() {
	const { t } = useLocale()
	const { board, loaded, readBoard, change } = useSharedBoard()
	const [shared, setShared] = useState<SavedShare>()
	const [files, setFiles] = useState<FileCount>()
	const [imported, setImported] = useState<{ missing: number; lacksScenes: boolean; shownId?: string }>()
	useEffect(followDrafts, [])
	useEffect(() => {
		// Waits for the loaded board, so that a placeholder isn't counted. The count only feeds a
		// hint under the JSON option, so a failure is ignored and doesn't get in the way of the
		// export.
		if (loaded) countFiles(board).then(setFiles, () => {})
	}, [board, loaded])

	/** This window closes after the export, so the canvas window shows where the file is. */
	const exportAs = (download: (board: Board) => Promise<string | undefined>) => async () => {
		const board = await readBoard()
		// `withDraft` is applied to every node of the freshly read board, so what gets exported
		// can differ from the board as it was read.
		const path = await download({ ...board, nodes: board.nodes.map(withDraft) })
		await ipcClient.downloads.announce.invoke({ path })
		closeRoleWindow()
	}
	const share = async () => {
		// Takes away the previous result first. If the new share fails, no old pin and paths stand
		// beside the error.
		setShared(undefined)
		setShared(await downloadShare(await readBoard(), t('export.share.title')))
	}
	const importFile = async () => {
		const file = await pickFile('.json')
		// The user closed the file dialog. The board and the notice of an earlier import stay as
		// they are.
		if (!file) return
		setImported(undefined)
		const shownId = await importBoardFile(file, change)
		// Has to come after the import, because the checks below are about the board that the file
		// brought.
		const board = await readBoard()
		const [{ missing }, lacksScenes] = await Promise.all([countFiles(board), showsMissingStoryboard(board)])
		// With 2 missing files the window stays open and offers a button to go to the canvas. With
		// 0 missing and no storyboard lacking, it closes and shows the node at once.
		if (missing > 0 || lacksScenes) setImported({ missing, lacksScenes, shownId })
		else await closeAndShow(shownId)
	}
	// Sentences about what the JSON file won't contain. A count of 0 gives '' and is dropped: 3
	// files, 1 of them missing, and no storyboard make two sentences, joined by a space.
	const leftOut = [
		files?.count ? t('export.json.files', { count: files.count }) : '',
		files?.missing ? t('export.json.missingFiles', { missing: files.missing }) : '',
		hasStoryboard(board) ? t('export.json.storyboard') : '',
	].filter(Boolean)
	return (
		<ToolWindow title={t('export.title')} subtitle={t('export.subtitle')}>
			<div className="mx-auto grid max-w-160 gap-2.5">
				<ExportOption name="json" icon={<Braces />} action={exportAs(downloadBoardJson)}>
					{leftOut.length > 0 && <p className="px-1 text-muted-foreground text-sm">{leftOut.join(' ')}</p>}
				</ExportOption>
				<ExportOption name="svg" icon={<PenTool />} action={exportAs(downloadBoardSvg)} />
				<ExportOption name="png" icon={<Image />} action={exportAs(downloadBoardPng)} />
				<hr className="my-2" />
				<ExportOption name="share" icon={<Share2 />} action={share}>
					{shared && (
						<div role="status" className="grid select-text gap-0.5 px-1 text-muted-foreground text-sm">
							<span>
								{t('export.share.done')} pin: {shared.sha256.slice(0, SHOWN_DIGITS)}…
							</span>
							{shared.paths.map((path) => (
								<span key={path} className="break-all text-xs">
									{path}
								</span>
							))}
						</div>
					)}
				</ExportOption>
				<ExportOption name="import" icon={<FileUp />} action={importFile}>
					{imported && (
						<div ref={scrollToIt}>
							<ErrorLine
								boxed
								action={
									<Button size="sm" onClick={() => void closeAndShow(imported.shownId)}>
										{t('export.import.show')}
									</Button>
								}
							>
								{imported.missing > 0 && <p>{t('export.import.missingFiles', { missing: imported.missing })}</p>}
								{imported.lacksScenes && <p>{t('export.import.missingStoryboard')}</p>}
							</ErrorLine>
						</div>
					)}
				</ExportOption>
			</div>
		</ToolWindow>
	)
}
