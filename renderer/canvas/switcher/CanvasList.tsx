/*
 * Draws a row for each canvas of one project, in the order that `useReorder` returns, with a
 * button for a new canvas below. The component keeps no list of its own: each change goes out
 * through the `ManifestActions` in its props, and the changed project comes back as `project`.
 * Which row shows a name field is decided by `renamedId`, which the parent holds.
 */
import { useLocale } from '../../core/locale'
import { askToDelete } from './askToDelete'
import { EntryRow } from './EntryRow'
import { NewButton } from './NewButton'
import type { ManifestActions, ManifestProject } from './useCanvasManifest'
import { useReorder } from './useReorder'

interface CanvasListProps extends ManifestActions {
	project: ManifestProject
	renamedId?: string
	setRenamedId(id?: string): void
}

/** The canvases of the active project. */
export function CanvasList({ project, activeCanvasId, renamedId, setRenamedId, ...actions }: CanvasListProps) {
	const { t } = useLocale()
	const { id: projectId, canvases } = project
	const order = useReorder(canvases, (ids) => actions.reorderCanvases(projectId, ids))
	// An unnamed canvas is called by the default name in the question. `deleteCanvas` runs only
	// after a confirmed question, so a second click, which gets `false`, deletes nothing.
	const remove = async (canvasId: string, name: string) => {
		const title = t('canvasSwitcher.canvas.delete.confirm', { name: name || t('canvasSwitcher.defaultCanvas') })
		const confirmLabel = t('canvasSwitcher.canvas.delete')
		if (await askToDelete({ title, confirmLabel, projectId, canvasId })) await actions.deleteCanvas(projectId, canvasId)
	}
	const add = async () => {
		// `changed` is `undefined` if the canvas couldn't be stored; then no row goes into
		// renaming.
		const changed = await actions.createCanvas(projectId)
		// Asks for a name at once, because several canvases with the same name would be hard to tell apart.
		setRenamedId(changed?.activeCanvasId)
	}
	// With a single canvas both handlers are absent, so `EntryRow` shows neither the buttons nor
	// the name field.
	const isOnly = canvases.length === 1
	return (
		<div className="my-0.5 ml-5">
			{order.items.map(({ id, name }) => (
				<EntryRow
					key={id}
					{...order.rowProps(id)}
					name={name}
					unnamed={t('canvasSwitcher.defaultCanvas')}
					tooltip={name || undefined}
					isActive={id === activeCanvasId}
					deleteLabel={t('canvasSwitcher.canvas.delete.named', { name: name || t('canvasSwitcher.defaultCanvas') })}
					onPick={() => actions.setActive(projectId, id)}
					isRenamed={id === renamedId}
					setRenamed={(isRenamed) => setRenamedId(isRenamed ? id : undefined)}
					onRename={isOnly ? undefined : (newName) => actions.renameCanvas(projectId, id, newName)}
					onDelete={isOnly ? undefined : () => remove(id, name)}
				/>
			))}
			<div className="sticky bottom-0 rounded-md bg-popover">
				<NewButton label={t('canvasSwitcher.canvas.new')} onClick={add} />
			</div>
		</div>
	)
}
