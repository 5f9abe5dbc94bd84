import { useState } from 'react'

export interface CloudRoom {
	id: string
	name: string
	nodeCount: number
	edgeCount: number
}

/**
 * The room in which a canvas is shared. There is no service for shared canvases yet, so nothing is stored, sent or
 * loaded.
 */
export function useCloudRoom(roomId = 'default-room') {
	const [room, setRoom] = useState({ id: roomId, name: 'System Logic Flowchart' })
	const [lastSavedTime] = useState(Date.now)
	const [availableRooms] = useState<CloudRoom[]>([])
	return {
		currentRoomId: room.id,
		roomName: room.name,
		syncStatus: 'synced' as const,
		availableRooms,
		lastSavedTime,
		loadRoom: async (_roomId: string): Promise<void> => {},
		saveRoomData: async (..._board: unknown[]): Promise<void> => {},
		createSnapshot: async (..._snapshot: unknown[]): Promise<boolean> => false,
		createNewRoom: async (name: string, ..._board: unknown[]): Promise<void> =>
			setRoom({ id: `room-${Date.now()}`, name }),
		fetchRooms: async (): Promise<void> => {},
	}
}
