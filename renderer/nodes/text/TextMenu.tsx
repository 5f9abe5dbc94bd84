/*
 * Lists the ways to fill an empty text node and starts the one that is picked. Typing and AI
 * writing switch the node's mode by its id, and a document goes through the file picker, whose
 * progress and errors come back from `useNodeUpload`. While the node is at work, the typing choice
 * is the one that remains.
 */
import { FileUp, PencilLine, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import type { CanvasNode } from '#shared'
import { useView } from '../../canvas/store'
import { useLocale } from '../../core/locale'
import { ErrorLine, Spinner } from '../../ui'
import { useNodeUpload } from '../assets/nodeUploads'
import { KeepEvents } from '../bodies/KeepEvents'
import { pickTextNodeFile } from './pickTextNodeFile'
import { letAiWrite, startTyping } from './textModes'

/** The ways to fill a text node: typing, a text model, or an uploaded document. */
export function TextMenu({ node: { id } }: { node: CanvasNode }) {
	const { t } = useLocale()
	const { isBusy, error } = useNodeUpload(id)
	// `workingNodeIds` may be missing. The comparison with true turns that into false, so the menu
	// is then complete. While the node is at work, an earlier upload error gives way to the
	// "generating" line.
	const isAtWork = useView((view) => view.workingNodeIds?.has(id) === true)
	return (
		<div className="flex h-full flex-col gap-1 overflow-y-auto text-sm">
			{error && !isAtWork ? (
				<ErrorLine className="px-2 text-xs">{error}</ErrorLine>
			) : (
				<div className="px-2 text-muted-foreground text-xs">
					{t(isAtWork ? 'canvas.generating' : 'textBody.tryActions')}
				</div>
			)}
			<KeepEvents>
				<Choice icon={<PencilLine />} onPick={() => startTyping(id)}>
					{t('textBody.tryInput')}
				</Choice>
				{!isAtWork && (
					<>
						<Choice icon={<Sparkles />} onPick={() => letAiWrite(id)}>
							{t('textBody.tryGenerate')}
						</Choice>
						<Choice icon={isBusy ? <Spinner /> : <FileUp />} disabled={isBusy} onPick={() => void pickTextNodeFile(id)}>
							{t(isBusy ? 'textBody.upload.busy' : 'textBody.upload.uploadDoc')}
						</Choice>
					</>
				)}
			</KeepEvents>
		</div>
	)
}

/**
 * The icon is passed as an element, so the upload choice can swap it for a spinner.
 */
interface ChoiceProps {
	icon: ReactNode
	disabled?: boolean
	onPick(): void
	children: ReactNode
}

/**
 * A native button, so `disabled` also blocks the keyboard and `onPick` can't start a second upload
 * while one is running.
 */
const Choice = ({ icon, disabled, onPick, children }: ChoiceProps) => (
	<button
		type="button"
		disabled={disabled}
		onClick={onPick}
		className="flex h-[30px] w-full items-center gap-2.5 rounded-md px-2 text-left transition not-disabled:hover:bg-accent not-disabled:hover:text-accent-foreground"
	>
		{icon}
		<span className="truncate">{children}</span>
	</button>
)
