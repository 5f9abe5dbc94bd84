/*
 * Renders the dialog for a single style, from which it can be applied or deleted. Applying goes
 * through the `LibraryHost` context, so the same dialog also works in a window without a canvas.
 * Deleting is offered only for styles that aren't built in; it asks first and then goes over IPC.
 * The parent decides whether the dialog exists, so closing means calling `onClose`.
 */
import { Trash2 } from 'lucide-react'
import { use, useState } from 'react'
import { errorText, type StylePreset } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { StyleCover } from '../../nodes/styles/StyleCover'
import {
	Button,
	confirm,
	Dialog,
	DialogContent,
	DialogDescription,
	DialogFooter,
	DialogTitle,
	ErrorLine,
} from '../../ui'
import { LibraryHost } from './libraryHost'
import { styleCategoryLabel } from './styleTexts'

interface StyleDetailProps {
	style: StylePreset
	onClose(): void
}

/** Shows a style with its prompts. The user can apply it, or delete a style of their own. */
export function StyleDetail({ style, onClose }: StyleDetailProps) {
	const { t, locale } = useLocale()
	const { applyStyle } = use(LibraryHost)
	// Holds the message of a failed deletion, which appears above the buttons.
	const [error, setError] = useState<string>()
	const { id, name, nameEn, description, category, coverAssetUrl, positivePrompt, negativePrompt, builtin } = style
	// Falsy when there is no English name or when it equals the shown one; the description line
	// then drops it. With the name “水墨” and `nameEn` “Ink” that line starts with “Ink · ”, with
	// “Ink” for both it holds the description alone.
	const otherName = nameEn && nameEn !== name && nameEn

	const remove = async () => {
		const title = t('assetLibrary.detail.confirmDelete', { name })
		// Nothing is sent until the user has confirmed; otherwise the dialog stays as it was.
		if (!(await confirm({ title, confirmLabel: t('canvas.delete'), danger: true }))) return
		try {
			await ipcClient.styles.remove.invoke(id)
			// Reached only when the call has succeeded. A rejection skips it, so the style stays
			// in view together with the error.
			onClose()
		} catch (error) {
			setError(errorText(error))
		}
	}
	return (
		<Dialog open onOpenChange={onClose}>
			<DialogContent className="sm:max-w-3xl">
				<div className="grid gap-5 sm:grid-cols-2">
					<div className="aspect-4/3 overflow-hidden rounded-lg border">
						<StyleCover id={id} name={name} url={coverAssetUrl} width={360} />
					</div>
					<div className="grid min-w-0 content-start gap-3">
						<div className="grid gap-1">
							<span className="text-muted-foreground text-xs">{styleCategoryLabel(category, locale)}</span>
							<DialogTitle>{name}</DialogTitle>
							<DialogDescription>{[otherName, description].filter(Boolean).join(' · ')}</DialogDescription>
						</div>
						<Words title={t('assetLibrary.detail.positivePrompt')}>
							{positivePrompt || t('assetLibrary.detail.none')}
						</Words>
						{negativePrompt && <Words title={t('assetLibrary.detail.negativePrompt')}>{negativePrompt}</Words>}
					</div>
				</div>
				{error && <ErrorLine>{error}</ErrorLine>}
				<DialogFooter>
					{!builtin && (
						<Button look="quiet" className="mr-auto text-destructive-ink" onClick={() => void remove()}>
							<Trash2 />
							{t('canvas.delete')}
						</Button>
					)}
					<Button look="primary" onClick={() => applyStyle(style)}>
						{t('assetLibrary.apply.toCanvas')}
					</Button>
				</DialogFooter>
			</DialogContent>
		</Dialog>
	)
}

const Words = ({ title, children }: { title: string; children: string }) => (
	<div className="grid gap-1">
		<h3 className="font-medium text-xs">{title}</h3>
		<p className="select-text break-words text-muted-foreground">{children}</p>
	</div>
)
