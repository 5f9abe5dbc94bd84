import { ChevronDown, ChevronRight, Folder, Plus } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../app/locale'
import { Button, confirm, Popover, PopoverContent, PopoverTrigger } from '../../ui'
import { EntryRow } from './EntryRow'
import { NameInput } from './NameInput'
import type { CanvasManifest, CanvasManifestState, ManifestProject } from './useCanvasManifest'
import { useReorder } from './useReorder'

type Actions = Omit<CanvasManifestState, 'manifest'>

/** Names the open canvas, and leads to the others. */
export function CanvasSwitcher({ manifest, ...actions }: CanvasManifestState) {
	const { t } = useLocale()
	const project = manifest?.projects.find(({ id }) => id === manifest.activeProjectId)
	const canvas = project?.canvases.find(({ id }) => id === manifest?.activeCanvasId)
	return (
		<Popover>
			<PopoverTrigger>
				<button
					type="button"
					data-tooltip={t('canvasSwitcher.toggle.tooltip')}
					className="surface-floating fixed top-5 left-5 z-30 flex h-10 max-w-80 items-center gap-2 rounded-xl px-3.5 transition hover:bg-accent"
				>
					<Folder />
					<span className="truncate">
						<span className="font-semibold">
							{project?.name || t('canvasSwitcher.defaultProject') || t('canvasSwitcher.default')}
						</span>
						{canvas?.name && <span className="text-muted-foreground"> / {canvas.name}</span>}
					</span>
					<ChevronDown />
				</button>
			</PopoverTrigger>
			{manifest && (
				<PopoverContent
					className="w-[260px] p-1.5"
					// A question about a deletion takes the focus, and gives it back.
					onFocusOutside={(event) => event.preventDefault()}
					// In a name field, Escape closes the field only.
					onEscapeKeyDown={(event) => event.target instanceof HTMLInputElement && event.preventDefault()}
				>
					<Projects manifest={manifest} {...actions} />
				</PopoverContent>
			)}
		</Popover>
	)
}

function Projects({ manifest, ...actions }: Actions & { manifest: CanvasManifest }) {
	const { t } = useLocale()
	const [isNaming, setNaming] = useState(false)
	const { projects, activeProjectId } = manifest
	const order = useReorder(projects, actions.reorderProjects)

	const remove = async ({ id, name, canvases }: ManifestProject) => {
		const names = { name: name || t('canvasSwitcher.defaultProject'), count: canvases.length }
		const title = t('canvasSwitcher.project.delete.confirm', names)
		const confirmLabel = t('canvasSwitcher.project.delete')
		if (await confirm({ title, confirmLabel, danger: true })) await actions.deleteProject(id)
	}
	return (
		<>
			{order.items.map((project) => {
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
							renameLabel={t('canvasSwitcher.project.rename')}
							deleteLabel={t('canvasSwitcher.project.delete')}
							onPick={() => actions.setActive(project.id)}
							onRename={(name) => actions.renameProject(project.id, name)}
							onDelete={projects.length > 1 ? () => remove(project) : undefined}
						/>
						{isActive && <Canvases project={project} {...actions} />}
					</div>
				)
			})}
			<div className="mx-1.5 my-1.5 h-px bg-border" />
			{isNaming ? (
				<NameInput
					placeholder={t('canvasSwitcher.project.namePlaceholder')}
					onCommit={actions.createProject}
					onClose={() => setNaming(false)}
				/>
			) : (
				<NewButton label={t('canvasSwitcher.project.new')} onClick={() => setNaming(true)} />
			)}
		</>
	)
}

interface CanvasesProps extends Actions {
	project: ManifestProject
}

function Canvases({ project, activeCanvasId, ...actions }: CanvasesProps) {
	const { t } = useLocale()
	const { id: projectId, canvases } = project
	const order = useReorder(canvases, (ids) => actions.reorderCanvases(projectId, ids))
	const remove = async (canvasId: string, name: string) => {
		const title = t('canvasSwitcher.canvas.delete.confirm', { name: name || t('canvasSwitcher.defaultCanvas') })
		const confirmLabel = t('canvasSwitcher.canvas.delete')
		if (await confirm({ title, confirmLabel, danger: true })) await actions.deleteCanvas(projectId, canvasId)
	}
	const isOnly = canvases.length === 1
	return (
		<div className="my-0.5 ml-5">
			{order.items.map(({ id, name }) => (
				<EntryRow
					key={id}
					{...order.rowProps(id)}
					name={name}
					unnamed={t('canvasSwitcher.defaultCanvas')}
					isActive={id === activeCanvasId}
					renameLabel={t('canvasSwitcher.canvas.rename')}
					deleteLabel={t('canvasSwitcher.canvas.delete')}
					onPick={() => actions.setActive(projectId, id)}
					onRename={isOnly ? undefined : (newName) => actions.renameCanvas(projectId, id, newName)}
					onDelete={isOnly ? undefined : () => remove(id, name)}
				/>
			))}
			<NewButton label={t('canvasSwitcher.canvas.new')} onClick={() => actions.createCanvas(projectId)} />
		</div>
	)
}

const NewButton = ({ label, onClick }: { label: string; onClick: () => void }) => (
	<Button look="quiet" className="w-full justify-start px-2 text-muted-foreground" onClick={onClick}>
		<Plus size={14} />
		{label}
	</Button>
)
