/*
 * Asks for a name and other texts and saves a group or the selected nodes as a macro. The form is
 * mounted only while the workspace has a `macroSource`, so its name, error and preview start
 * afresh each time, whereas description, category and tags live in a store outside it. The macro
 * is built twice: once on opening, for the preview, and again on submitting, with the texts and
 * the board as they are then.
 */
import { type FormEvent, useRef, useState } from 'react'
import { create } from 'zustand'
import { errorText } from '#shared'
import { type MacroTexts, macroFromGroup, macroFromSelection } from '../../canvas/macros/buildMacro'
import { MACRO_CATEGORIES, type MacroTemplate } from '../../canvas/macros/macroTemplate'
import { nodeById, useCanvas } from '../../canvas/store'
import { closeMacroDialog } from '../../canvas/workspace/actions/openPanels'
import { showToast } from '../../canvas/workspace/feedback'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { useLocale } from '../../core/locale'
import {
	Button,
	Dialog,
	DialogContent,
	DialogDescription,
	DialogFooter,
	DialogTitle,
	ErrorLine,
	Field,
	Input,
	Select,
	TextArea,
} from '../../ui'
import { saveOwnMacro } from './macroStore'
import { categoryIn } from './macroTexts'

/** Kept after the dialog has closed, so that the next template starts with these texts. */
const useFields = create(() => ({ description: '', category: MACRO_CATEGORIES[0] as string, tags: 'Workflow, Custom' }))

/**
 * Stands in for the texts when only the nodes and edges of the result are needed.
 */
const NO_TEXTS: MacroTexts = { name: '', description: '', category: '', tags: [] }

/** Makes a template of the group, or else of the selected nodes. */
function buildMacro(groupId: string | undefined, texts: MacroTexts): MacroTemplate | undefined {
	// Reads the board once without subscribing, so this can run in an event handler or a state
	// initializer. A group id takes precedence over the selection.
	const board = useCanvas.getState()
	return groupId ? macroFromGroup(board, groupId, texts) : macroFromSelection(board, board.selectedNodeIds, texts)
}

/** Keeps a part of the board as a template. */
export function SaveMacroDialog() {
	const source = useWorkspace((workspace) => workspace.macroSource)
	return source ? <MacroForm groupId={source.groupId} /> : null
}

function MacroForm({ groupId }: { groupId?: string }) {
	const { t, locale } = useLocale()
	// Passed as a function, so it runs on the first render only. Later changes on the board don't
	// alter the preview.
	const [preview] = useState(() => buildMacro(groupId, NO_TEXTS))
	// Suggests the group's label; without one the field starts blank and has to be filled in.
	const [name, setName] = useState(() => nodeById(groupId ?? '')?.label ?? '')
	const { description, category, tags } = useFields()
	const [error, setError] = useState<string>()
	const nameField = useRef<HTMLInputElement>(null)
	// With nothing to save the preview is undefined; the list is then empty and both counts are 0.
	const { nodes = [], edges = [] } = preview ?? {}

	const save = (event: FormEvent) => {
		// Without this the browser would submit the form itself and load a page.
		event.preventDefault()
		// A name of spaces alone counts as missing. The focus moves to the field so that the user
		// can type at once.
		if (!name.trim()) {
			setError(t('saveMacro.error.nameRequired'))
			nameField.current?.focus()
			return
		}
		// An empty piece becomes `[]`, which `flatMap` drops: “Workflow, , Custom” gives
		// “Workflow” and “Custom”.
		const tagList = tags.split(',').flatMap((tag) => tag.trim() || [])
		// Built anew instead of completing `preview`, which has no texts and may be older than the
		// board.
		const macro = buildMacro(groupId, { name, description, category, tags: tagList })
		try {
			// Thrown here so that an empty source and a failed save both end in the error line,
			// with the dialog open and the input kept.
			if (!macro) throw new Error(t('saveMacro.error.noNodes'))
			saveOwnMacro(macro)
			showToast(t('canvas.toast.macroSaved'), 'success')
			// Comes after the save, so a failure never closes the form.
			closeMacroDialog()
		} catch (error) {
			setError(errorText(error))
		}
	}
	return (
		<Dialog open onOpenChange={closeMacroDialog}>
			<DialogContent className="sm:max-w-xl">
				<div className="grid gap-1">
					<DialogTitle>{t('saveMacro.title')}</DialogTitle>
					<DialogDescription>
						{groupId
							? t('saveMacro.subtitle.group')
							: t('saveMacro.subtitle.selection', { nodes: nodes.length, edges: edges.length })}
					</DialogDescription>
				</div>
				<form onSubmit={save} className="grid gap-3.5">
					<section aria-label={t('saveMacro.preview')} className="grid gap-1.5">
						<h3 className="font-medium">{t('saveMacro.preview')}</h3>
						<ul className="flex max-h-24 flex-wrap gap-1.5 overflow-y-auto rounded-md bg-muted p-2">
							{nodes.map(({ tempId, name, label, type, color }) => (
								<li key={tempId} className="flex max-w-52 items-center gap-1.5 rounded-sm bg-card px-2 py-0.5 text-xs">
									<span className="size-2 shrink-0 rounded-full" style={{ backgroundColor: color || '#3b82f6' }} />
									<span className="truncate">{name || label || type}</span>
								</li>
							))}
						</ul>
					</section>
					<Field
						label={
							<>
								{t('saveMacro.name.label')}
								<span className="text-destructive-ink">{t('saveMacro.name.requiredMark')}</span>
							</>
						}
					>
						<Input
							ref={nameField}
							autoFocus
							value={name}
							placeholder={t('saveMacro.name.placeholder')}
							onChange={(event) => setName(event.target.value)}
						/>
					</Field>
					<Field label={t('saveMacro.category.label')}>
						<Select
							label={t('saveMacro.category.label')}
							value={category}
							options={MACRO_CATEGORIES.map((value) => ({ value: value as string, label: categoryIn(locale, value) }))}
							onChange={(category) => useFields.setState({ category })}
						/>
					</Field>
					<Field label={t('saveMacro.desc.label')}>
						<TextArea
							value={description}
							placeholder={t('saveMacro.desc.placeholder')}
							onChange={(event) => useFields.setState({ description: event.target.value })}
						/>
					</Field>
					<Field label={t('saveMacro.tags.label')} note={t('saveMacro.tags.hint')}>
						<Input
							value={tags}
							placeholder={t('saveMacro.tags.placeholder')}
							onChange={(event) => useFields.setState({ tags: event.target.value })}
						/>
					</Field>
					{error && <ErrorLine boxed>{error}</ErrorLine>}
					<DialogFooter>
						<Button onClick={closeMacroDialog}>{t('saveMacro.cancel')}</Button>
						<Button type="submit" look="primary">
							{t('saveMacro.submit')}
						</Button>
					</DialogFooter>
				</form>
			</DialogContent>
		</Dialog>
	)
}
