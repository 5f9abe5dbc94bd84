import { Braces, FileUp, Image, PenTool, Share2 } from 'lucide-react'
import { useState } from 'react'
import type { Board } from '#shared'
import { downloadBoardJson } from '../../canvas/export/boardJson'
import { downloadBoardPng, downloadBoardSvg } from '../../canvas/export/boardPicture'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { closeAndShow, closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { pickFile } from '../../nodes/assets/pickFile'
import { downloadShare, type SavedShare } from './downloadShare'
import { ExportOption } from './ExportOption'
import { importBoardFile } from './importBoardFile'

const SHOWN_DIGITS = 12

/** The board as files, and a file as the board. */
export function ExportWindow() {
	const { t } = useLocale()
	const { readBoard, change } = useSharedBoard()
	const [shared, setShared] = useState<SavedShare>()

	/** The window closes, so the canvas says where the file is. */
	const exportAs = (download: (board: Board) => Promise<string | undefined>) => async () => {
		const path = await download(await readBoard())
		await ipcClient.downloads.announce.invoke({ path })
		closeRoleWindow()
	}
	const share = async () => {
		setShared(undefined)
		setShared(await downloadShare(await readBoard(), t('export.share.title')))
	}
	const importFile = async () => {
		const file = await pickFile('.json')
		if (!file) return
		const shownId = await importBoardFile(file, change)
		await closeAndShow(shownId ? [shownId] : [])
	}
	return (
		<ToolWindow title={t('export.title')} subtitle={t('export.subtitle')}>
			<div className="mx-auto grid max-w-160 gap-2.5">
				<ExportOption name="json" icon={<Braces />} action={exportAs(downloadBoardJson)} />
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
				<ExportOption name="import" icon={<FileUp />} action={importFile} />
			</div>
		</ToolWindow>
	)
}
