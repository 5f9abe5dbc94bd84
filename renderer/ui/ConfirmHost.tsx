/*
 * Renders the question at the head of the waiting list as a modal dialog and passes the user's
 * choice to `answerConfirm`. The confirm button answers `true`, while Cancel and Escape close the
 * dialog and so answer `false`. A ref keeps the last question, which supplies the texts and
 * decides where the focus starts.
 */
import { AlertDialog } from 'radix-ui'
import { useRef } from 'react'
import { cn } from '#shared'
import { useLocale } from '../core/locale'
import { Button } from './Button'
import { answerConfirm, useQuestions } from './confirm'
import { DialogFooter, dialogClass, overlayClass, titleClass, useFocusReturn } from './Dialog'

/** Shows the questions of `confirm`. */
export function ConfirmHost() {
	const { t } = useLocale()
	// `undefined` once no question waits, which closes the dialog.
	const asked = useQuestions((state) => state.waiting[0])
	// The texts stay while the dialog fades out.
	const last = useRef(asked)
	if (asked) last.current = asked
	const accept = useRef<HTMLButtonElement>(null)
	const focusReturn = useFocusReturn((event) => {
		// A dangerous question keeps the default of Radix, which focuses Cancel, so Enter doesn't
		// confirm it.
		if (last.current?.danger) return
		// Stops Radix from moving the focus to Cancel, so that it can go to the confirm button.
		event.preventDefault()
		accept.current?.focus()
	})
	// Before the first question there is nothing to show, and these values let the closed dialog
	// render.
	const { id, title, message, danger, confirmLabel, cancelLabel } = last.current ?? { id: 0, title: '' }

	return (
		// Each question gets a new dialog, which sets the focus anew. So an extra Enter can't confirm a dangerous question.
		<AlertDialog.Root key={id} open={asked !== undefined} onOpenChange={(open) => open || answerConfirm(false)}>
			<AlertDialog.Portal>
				<AlertDialog.Overlay className={overlayClass} />
				<AlertDialog.Content
					data-slot="confirm"
					{...focusReturn}
					aria-describedby={message ? undefined : ''}
					className={cn(dialogClass, 'sm:max-w-[380px]')}
				>
					<div className="grid gap-1.5">
						<AlertDialog.Title className={titleClass}>{title}</AlertDialog.Title>
						{message && (
							<AlertDialog.Description className="whitespace-pre-line text-muted-foreground">
								{message}
							</AlertDialog.Description>
						)}
					</div>
					<DialogFooter>
						<AlertDialog.Cancel asChild>
							<Button>{cancelLabel ?? t('common.cancel')}</Button>
						</AlertDialog.Cancel>
						<Button ref={accept} look={danger ? 'danger' : 'primary'} onClick={() => answerConfirm(true)}>
							{confirmLabel ?? t('common.confirm')}
						</Button>
					</DialogFooter>
				</AlertDialog.Content>
			</AlertDialog.Portal>
		</AlertDialog.Root>
	)
}
