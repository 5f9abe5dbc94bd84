/*
 * Draws the projects as rows that can be reordered, with the canvases of the active project nested
 * below its row, and a button that turns into a name field for a new project. Changes go out
 * through the actions in the props, and the next `manifest` brings the result. Only two things are
 * kept here: whether a new project is being named, and which row is being renamed. Deleting first
 * passes through `askToDelete`.
 */
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { askToDelete } from './askToDelete'
import { CanvasList } from './CanvasList'
import { EntryRow } from './EntryRow'
import { NameInput } from './NameInput'
import { NewButton } from './NewButton'
import type { CanvasManifest, ManifestActions, ManifestProject } from './useCanvasManifest'
import { useReorder } from './useReorder'

export function ProjectList({ manifest, ...actions }: ManifestActions & { manifest: CanvasManifest }) {
	const { t } = useLocale()
	const [isNaming, setNaming] = useState(false)
	// Holds a project id or a canvas id, because `CanvasList` shares this state. Starting to
	// rename one row therefore ends the renaming of another, in either list.
	const [renamedId, setRenamedId] = useState<string>()
	const { projects, activeProjectId } = manifest
	// The action takes the ids alone, so it can be passed on as it is.
	const order = useReorder(projects, actions.reorderProjects)

	// No `canvasId` is given to `askToDelete`, so the generations of the whole project are
	// counted. `count` in the title is the number of its canvases.
	const remove = async ({ id, name, canvases }: ManifestProject) => {
		const names = { name: name || t('canvasSwitcher.defaultProject'), count: canvases.length }
		const title = t('canvasSwitcher.project.delete.confirm', names)
		const confirmLabel = t('canvasSwitcher.project.delete')
		if (await askToDelete({ title, confirmLabel, projectId: id })) await actions.deleteProject(id)
	}
	return (
		<>
			{order.items.map((project) => {
				// Decides three things: the highlight, the turned arrow and whether the canvases
				// are shown.
				const isActive = project.id === activeProjectId
				return (
					<div key={project.id}>
						<EntryRow
							{...order.rowProps(project.id)}
							name={project.name}
							unnamed={t('canvasSwitcher.defaultProject')}
							isActive={isActive}
							icon={<ChevronRight size={14} className={cn('transition-transform', isActive && 'rotate-90')} />}
							tooltip={t('canvasSwitcher.project.setActive.tooltip')}
							deleteLabel={t('canvasSwitcher.project.delete.named', {
								name: project.name || t('canvasSwitcher.defaultProject'),
							})}
							// Choosing the open project again would open its first canvas.
							onPick={() => isActive || actions.setActive(project.id)}
							isRenamed={project.id === renamedId}
							setRenamed={(isRenamed) => setRenamedId(isRenamed ? project.id : undefined)}
							onRename={(name) => actions.renameProject(project.id, name)}
							onDelete={projects.length > 1 ? () => remove(project) : undefined}
						/>
						{isActive && (
							<CanvasList project={project} renamedId={renamedId} setRenamedId={setRenamedId} {...actions} />
						)}
					</div>
				)
			})}
			<div className="mx-1.5 my-1.5 h-px bg-border" />
			<div data-new-entry>
				{isNaming ? (
					<NameInput
						placeholder={t('canvasSwitcher.project.namePlaceholder')}
						onCommit={actions.createProject}
						onClose={() => setNaming(false)}
					/>
				) : (
					<NewButton label={t('canvasSwitcher.project.new')} onClick={() => setNaming(true)} />
				)}
			</div>
		</>
	)
}
