/*
 * Shows the current room, the rooms that can be opened and a form for a snapshot, under a notice
 * that nothing here is stored in a cloud. Room data and operations come from `useCloudRoom`, while
 * the open board comes from `useSharedBoard` and is handed over when a room is created. The two
 * text fields and the refusal flag are local state. Both forms go through `Line`, which turns a
 * browser submit into a plain callback, so Enter and the button do the same.
 */
import { CloudOff } from 'lucide-react'
import { type FormEvent, type ReactNode, useState } from 'react'
import { useCloudRoom } from '../../canvas/history/useCloudRoom'
import { useLocale } from '../../core/locale'
import { closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { Alert, AlertDescription, Badge, Button, Card, ErrorLine, Input, ListRow } from '../../ui'

/** The window for shared canvases and their snapshots. No service stores them yet, and the window says so. */
export function CloudRoomWindow() {
	const { t } = useLocale()
	const { board } = useSharedBoard()
	const { currentRoomId, roomName, availableRooms, ...room } = useCloudRoom()
	const [newName, setNewName] = useState('')
	const [tag, setTag] = useState('')
	const [isRefused, setRefused] = useState(false)

	// Copies the open board's nodes, edges and layers into a new room. A name of spaces alone does
	// nothing, and "  Team " becomes "Team". The field is emptied without waiting for the room.
	const create = () => {
		if (!newName.trim()) return
		void room.createNewRoom(newName.trim(), board.nodes, board.edges, board.layers)
		setNewName('')
	}
	const save = async () => {
		// The snapshot belongs to the room that is current at the time of the click. The result is
		// a yes or no, not an exception, so a refusal has to be read from it.
		const isSaved = await room.createSnapshot(currentRoomId, tag.trim())
		// Set on both outcomes, so a later success also removes an earlier refusal line. The tag
		// is cleared on success alone, which lets the user repeat a refused save without typing it
		// again.
		setRefused(!isSaved)
		if (isSaved) setTag('')
	}
	return (
		<ToolWindow
			title={t('cloudRoom.title')}
			subtitle={t('cloudRoom.subtitle')}
			footer={
				<Button onClick={closeRoleWindow} className="ml-auto">
					{t('cloudRoom.done')}
				</Button>
			}
		>
			<div className="mx-auto grid max-w-160 gap-6">
				<Alert icon={<CloudOff aria-hidden />}>
					<AlertDescription>{t('cloudRoom.notStored')}</AlertDescription>
				</Alert>
				<Section title={t('cloudRoom.activeRoom.label')}>
					<Card>
						<ListRow title={roomName} actions={<Badge tone="neutral">{t('cloudRoom.status.local')}</Badge>} />
					</Card>
				</Section>
				<Section title={t('cloudRoom.available.title')}>
					<Card>
						{availableRooms.map(({ id, name, nodeCount, edgeCount }) => (
							<ListRow
								key={id}
								title={name}
								detail={`${nodeCount} nodes • ${edgeCount} edges`}
								selected={id === currentRoomId}
								actions={id === currentRoomId && <Badge tone="primary">{t('cloudRoom.active.badge')}</Badge>}
								onClick={() => void room.loadRoom(id)}
							/>
						))}
						{availableRooms.length === 0 && (
							<p className="px-3.5 py-3 text-muted-foreground">{t('cloudRoom.available.none')}</p>
						)}
					</Card>
					<Line onSubmit={create} button={t('cloudRoom.create.button')}>
						<Input
							value={newName}
							placeholder={t('cloudRoom.create.placeholder')}
							aria-label={t('cloudRoom.create.placeholder')}
							onChange={(event) => setNewName(event.target.value)}
						/>
					</Line>
					<p className="text-muted-foreground text-xs">{t('cloudRoom.create.note')}</p>
				</Section>
				<Section title={t('cloudRoom.snapshot.title')}>
					<Line onSubmit={() => void save()} button={t('cloudRoom.snapshot.button')}>
						<Input
							value={tag}
							placeholder={t('cloudRoom.snapshot.placeholder')}
							aria-label={t('cloudRoom.snapshot.placeholder')}
							onChange={(event) => setTag(event.target.value)}
						/>
					</Line>
					{isRefused && <ErrorLine>{t('cloudRoom.snapshot.refused')}</ErrorLine>}
				</Section>
			</div>
		</ToolWindow>
	)
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
	<section className="grid gap-2">
		<h2 className="font-medium">{title}</h2>
		{children}
	</section>
)

/** A field with its button. */
function Line({ onSubmit, button, children }: { onSubmit(): void; button: string; children: ReactNode }) {
	const submit = (event: FormEvent) => {
		// Without this the browser would submit the form itself and reload the page, which would
		// lose the state of the window.
		event.preventDefault()
		onSubmit()
	}
	return (
		<form onSubmit={submit} className="flex gap-2">
			{children}
			<Button type="submit" className="h-8">
				{button}
			</Button>
		</form>
	)
}
