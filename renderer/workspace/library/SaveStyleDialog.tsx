/*
 * Turns a canvas node into a reusable style. `SaveStyleDialog` finds the source node, and
 * `StyleForm` fills its fields from it once, through `fieldsOf`. From then on the form's own state
 * counts, and the node isn't changed. Saving stores the cover picture first and then sends the
 * style over IPC. The dialog closes on success, and stays open with an error and the typed texts
 * on failure.
 */
import { type FormEvent, useState } from 'react'
import { type CanvasNode, definedOnly, errorText, OWN_STYLE_CATEGORY } from '#shared'
import { nodeById } from '../../canvas/store'
import { closeStyleDialog } from '../../canvas/workspace/actions/openPanels'
import { showToast } from '../../canvas/workspace/feedback'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { storePicture } from '../../nodes/assets/storePicture'
import { textOf } from '../../nodes/nodeFields'
import { StyleCover } from '../../nodes/styles/StyleCover'
import {
	Button,
	Checkbox,
	Combobox,
	Dialog,
	DialogContent,
	DialogFooter,
	DialogTitle,
	ErrorLine,
	Field,
	Input,
	TextArea,
} from '../../ui'
import { KNOWN_STYLE_CATEGORIES, styleCategoryLabel } from './styleTexts'

const MAX_CATEGORY_LENGTH = 24

/** Makes a style of a node's picture and prompt. */
export function SaveStyleDialog() {
	// This id opens and closes the dialog. Without a matching node, nothing is shown.
	const nodeId = useWorkspace((workspace) => workspace.styleSourceId)
	// The node as it was when the dialog opened. Later changes aren't followed, because a generation may end meanwhile.
	const node = nodeById(nodeId ?? '')
	// The key gives another node a fresh form. The fields read their starting values only when the
	// form mounts, so they would otherwise keep the texts of the node before.
	return node ? <StyleForm key={node.id} node={node} /> : null
}

function StyleForm({ node }: { node: CanvasNode }) {
	const { t, locale } = useLocale()
	// The function form runs `fieldsOf` on the first render alone, so the cover can't change while
	// the user fills in the form.
	const [{ cover, ...first }] = useState(() => fieldsOf(node))
	// `||` also replaces an empty label, so the form normally starts with a valid name.
	const [name, setName] = useState(first.name || t('style.defaultName'))
	// The starting category, which is also used on saving if the user leaves the field blank.
	const [category, setCategory] = useState<string>(OWN_STYLE_CATEGORY)
	const [positivePrompt, setPositivePrompt] = useState(first.positivePrompt)
	const [negativePrompt, setNegativePrompt] = useState(first.negativePrompt)
	// A style without a prompt has only its picture, so the picture is sent as a reference.
	const [useCoverAsRef, setCoverAsRef] = useState(cover !== undefined && first.positivePrompt === '')
	const [error, setError] = useState<string>()
	const [isSaving, setSaving] = useState(false)

	const save = async (event: FormEvent) => {
		event.preventDefault()
		// Removes the message of an earlier try, so that it doesn't stand beside a new one that is
		// still running.
		setError(undefined)
		setSaving(true)
		try {
			// The arguments are worked out first, so `storePicture` finishes before the style is
			// sent, and if it fails, no style is saved. Prompts that are blank after trimming
			// become `undefined`, and `definedOnly` leaves such fields out. Without a cover, no
			// picture is stored.
			await ipcClient.styles.upsert.invoke(
				definedOnly({
					name: name.trim(),
					category: category.trim() || OWN_STYLE_CATEGORY,
					positivePrompt: positivePrompt.trim() || undefined,
					negativePrompt: negativePrompt.trim() || undefined,
					coverAssetUrl: cover && (await storePicture(cover)),
					useCoverAsRef,
				}),
			)
			// Reached only after the style was saved. The message names the style as it was sent,
			// without spaces around it.
			showToast(t('canvas.toast.styleSaved', { name: name.trim() }), 'success')
			closeStyleDialog()
		} catch (error) {
			setError(errorText(error))
			// The busy state ends here for another try. After a success it needn't end, because
			// the dialog closes.
			setSaving(false)
		}
	}
	// A name of spaces counts as missing: the field is marked, an error line appears and the save
	// button is off.
	const isNamed = name.trim() !== ''
	return (
		<Dialog open onOpenChange={closeStyleDialog}>
			<DialogContent aria-describedby={undefined} className="sm:max-w-3xl">
				<DialogTitle>{t('style.title')}</DialogTitle>
				<form onSubmit={save} className="grid gap-4">
					<div className="grid gap-5 sm:grid-cols-[2fr_3fr]">
						<div className="grid content-start gap-2">
							<div className="grid aspect-4/3 place-items-center overflow-hidden rounded-lg border bg-muted text-muted-foreground">
								{cover ? <StyleCover id={node.id} name={name} url={cover} width={280} /> : t('style.cover.empty')}
							</div>
							{cover && <p className="text-muted-foreground text-xs">{t('style.cover.note')}</p>}
						</div>
						<div className="grid content-start gap-3.5">
							<Field label={t('style.name.label')}>
								<Input
									autoFocus
									value={name}
									onChange={(event) => setName(event.target.value)}
									aria-invalid={!isNamed}
								/>
							</Field>
							{!isNamed && <ErrorLine>{t('style.error.nameRequired')}</ErrorLine>}
							<Field label={t('style.category.label')}>
								<Combobox
									label={t('style.category.label')}
									value={category}
									options={KNOWN_STYLE_CATEGORIES.map((id) => ({ value: id, label: styleCategoryLabel(id, locale) }))}
									onChange={setCategory}
									allowOther
									maxLength={MAX_CATEGORY_LENGTH}
									emptyText=""
								/>
							</Field>
							<Field label={t('style.positive.label')}>
								<TextArea
									value={positivePrompt}
									placeholder={t('style.positive.placeholder')}
									onChange={(event) => setPositivePrompt(event.target.value)}
								/>
							</Field>
							<Field label={t('style.negative.label')}>
								<Input
									value={negativePrompt}
									placeholder={t('style.negative.placeholder')}
									onChange={(event) => setNegativePrompt(event.target.value)}
								/>
							</Field>
							{cover && (
								<Checkbox checked={useCoverAsRef} onChange={setCoverAsRef}>
									{t('style.coverAsRef.label')}
								</Checkbox>
							)}
						</div>
					</div>
					{error && <ErrorLine boxed>{error}</ErrorLine>}
					<DialogFooter>
						<Button onClick={closeStyleDialog}>{t('style.cancel')}</Button>
						<Button type="submit" look="primary" busy={isSaving} disabled={!isNamed}>
							{t(isSaving ? 'style.saving' : 'style.save')}
						</Button>
					</DialogFooter>
				</form>
			</DialogContent>
		</Dialog>
	)
}

/**
 * Reads the form's starting values from a node, which may have no `data`. The prompt comes from
 * `positivePrompt`, then `prompt`, then the description. A node with just the description "red
 * barn" starts with that prompt. If it also has an `imageName`, the prompt starts empty, and with
 * a cover the option to send the picture as a reference starts ticked.
 */
const fieldsOf = ({ label, description, data = {} }: CanvasNode) => ({
	name: label,
	// The description of an uploaded picture holds its file name, so it is no prompt.
	positivePrompt: textOf(data.positivePrompt) ?? textOf(data.prompt) ?? (data.imageName ? '' : (description ?? '')),
	negativePrompt: textOf(data.negativePrompt) ?? '',
	cover: textOf(data.imageUrl) ?? textOf(data.imagePath),
})
