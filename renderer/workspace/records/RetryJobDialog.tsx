/*
 * Shows the request of a job as JSON text and hands back either nothing, for a retry as it was, or
 * the object parsed from the edited text. Both ways end in `submit`, which reports the choice and
 * then closes the dialog. Text that can't be used leaves it open and shows an error instead.
 */
import { useState } from 'react'
import { errorText, type JobRecord } from '#shared'
import { useLocale } from '../../core/locale'
import {
	Button,
	Dialog,
	DialogContent,
	DialogDescription,
	DialogFooter,
	DialogTitle,
	ErrorLine,
	TextArea,
} from '../../ui'
import { useTypeName } from './recordTypes'

interface RetryJobDialogProps {
	job: JobRecord
	onClose(): void
	/** `input` is `undefined` if the user leaves the request as it was. */
	onSubmit(input?: JobRecord['input']): void
}

/** Lets people change the request of a failed job before it is tried again. */
export function RetryJobDialog({ job, onClose, onSubmit }: RetryJobDialogProps) {
	const { t } = useLocale()
	const typeName = useTypeName(job.type)
	// The text is built on the first render only, so a later change of `job` doesn't overwrite
	// what the user has typed.
	const [text, setText] = useState(() => {
		// `typedPrompt` is left out, because a retry with a changed request ignores it.
		const { typedPrompt: _, ...asked } = job.input
		return JSON.stringify(asked, null, 2)
	})
	const [error, setError] = useState('')

	const submit = (input?: JobRecord['input']) => {
		onSubmit(input)
		onClose()
	}
	const submitEdited = () => {
		try {
			const input: unknown = JSON.parse(text)
			// `null` and `[1]` are valid JSON and `typeof` calls both 'object', so they are
			// excluded separately. The error is caught below and shown like a syntax error.
			if (typeof input !== 'object' || input === null || Array.isArray(input))
				throw new Error(t('records.retry.dialog.mustBeObject'))
			// Inside the `try`, so if `onSubmit` throws, the dialog stays open and shows that
			// error too.
			submit(input as JobRecord['input'])
		} catch (failure) {
			setError(t('records.retry.dialog.parseError', { error: errorText(failure) }))
		}
	}
	return (
		<Dialog open onOpenChange={onClose}>
			<DialogContent className="sm:max-w-xl">
				<div className="grid gap-1">
					<DialogTitle>{t('records.retry.dialog.title', { type: typeName })}</DialogTitle>
					<DialogDescription>{t('records.retry.dialog.note')}</DialogDescription>
				</div>
				<TextArea
					autoFocus
					rows={12}
					aria-label={t('records.detail.input')}
					value={text}
					onChange={(event) => {
						setText(event.target.value)
						setError('')
					}}
					className="font-mono text-xs"
				/>
				{error && <ErrorLine boxed>{error}</ErrorLine>}
				<DialogFooter>
					<Button onClick={onClose}>{t('records.retry.dialog.cancel')}</Button>
					<Button onClick={() => submit()}>{t('records.retry.dialog.asIs')}</Button>
					<Button look="primary" onClick={submitEdited}>
						{t('records.retry.dialog.submit')}
					</Button>
				</DialogFooter>
			</DialogContent>
		</Dialog>
	)
}
