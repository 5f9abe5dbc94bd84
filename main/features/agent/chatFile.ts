import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { appendEvent, type ChatItem, expirePendingPermissions, newUuid, TRANSCRIPT_MAX_ITEMS } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonList } from '../../core/jsonList'
import { dropKeptWrite, replaceFileInTheEnd } from '../../core/keptWrites'
import { agentChatsDir, assertSafeIdSegment } from '../../core/paths'

/** How much of a growing chat a killed app may lose. */
const WRITE_DELAY_MS = 3000

/** Chats that grow are read from here, not from their files. */
const open = new Map<string, ChatFile>()

function pathOf(entryId: string): string {
	assertSafeIdSegment(entryId)
	return join(agentChatsDir, `${entryId}.json`)
}

/** What was said in a conversation, newest last. */
export async function readChat(entryId: string): Promise<ChatItem[]> {
	return open.get(entryId)?.items ?? ((await readJsonList(pathOf(entryId))) as ChatItem[])
}

export async function deleteChat(entryId: string): Promise<void> {
	const path = pathOf(entryId)
	await queueFileTask(path, async () => {
		dropKeptWrite(path)
		await rm(path, { force: true })
	})
}

/** Has the disk hold all that was said until now. */
export const writeOpenChats = async (): Promise<void> => {
	await Promise.all(Array.from(open.values(), (chat) => chat.write()))
}

/** The chat of a running conversation: in memory, and every few seconds on the disk. */
export class ChatFile {
	#timer?: NodeJS.Timeout

	private constructor(
		readonly entryId: string,
		public items: ChatItem[],
	) {}

	static async open(entryId: string): Promise<ChatFile> {
		const stored = await readChat(entryId)
		// What was under way when the app was killed is over.
		const items = appendEvent(expirePendingPermissions(stored), { type: 'turn_end' }, newUuid)
		const chat = new ChatFile(entryId, items)
		open.set(entryId, chat)
		return chat
	}

	change(change: (items: ChatItem[]) => ChatItem[]): void {
		this.items = change(this.items).slice(-TRANSCRIPT_MAX_ITEMS)
		this.#timer ??= setTimeout(() => void this.write(), WRITE_DELAY_MS)
	}

	/** Writes what the file lacks. A full disk is tried again until it takes it. */
	async write(): Promise<void> {
		if (!this.#timer) return
		clearTimeout(this.#timer)
		this.#timer = undefined
		const path = pathOf(this.entryId)
		await queueFileTask(path, () => replaceFileInTheEnd(path, JSON.stringify(this.items))).catch(() => {})
	}

	async close(): Promise<void> {
		await this.write()
		open.delete(this.entryId)
	}
}
