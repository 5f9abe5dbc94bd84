import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { useLocale } from '../core/locale'
import { useFocusReturn } from './Dialog'

interface FullViewProps {
	/** The accessible name. */
	label: string
	onClose(): void
	/** Buttons in its corner. */
	tools?: ReactNode
	/** One picture or film. */
	children: ReactNode
}

/** A picture or a film over the whole window. A click closes it, unless it hits a film or one of the `tools`. */
export function FullView({ label, onClose, tools, children }: FullViewProps) {
	const { t } = useLocale()
	return (
		<Dialog.Root open onOpenChange={onClose}>
			<Dialog.Portal>
				<Dialog.Content
					{...useFocusReturn()}
					aria-describedby={undefined}
					onClick={({ target }) => (target as Element).closest('video, button') || onClose()}
					className="fixed inset-0 z-50 grid animate-fade-in cursor-zoom-out place-items-center bg-black/85 outline-none [&>:is(img,video)]:max-h-[92vh] [&>:is(img,video)]:max-w-[92vw]"
				>
					<Dialog.Title className="sr-only">{label}</Dialog.Title>
					{children}
					<Dialog.Close className="sr-only">{t('common.close')}</Dialog.Close>
					{/* Last in the dialog, because the first button gets the focus when the view opens. */}
					{tools && (
						<div className="absolute top-6 left-6 rounded-md bg-black [&>button]:text-white! [&>button]:not-disabled:hover:bg-white/20!">
							{tools}
						</div>
					)}
				</Dialog.Content>
			</Dialog.Portal>
		</Dialog.Root>
	)
}
