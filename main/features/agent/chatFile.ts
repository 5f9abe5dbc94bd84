import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { appendEvent, type ChatItem, expirePendingPermissions, newUuid, TRANSCRIPT_MAX_ITEMS } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonList } from '../../core/jsonList'
import { dropKeptWrite, replaceFileInTheEnd } from '../../core/keptWrites'
import { agentChatsDir, assertSafeIdSegment } from '../../core/paths'

/** How long the changes of a chat are collected before they are written together. */
const WRITE_DELAY_MS = 3000

/** The chats of running conversations. They are read from here, because their files may be a few seconds behind. */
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

/** Writes the latest changes of all open chats to disk. */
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
		// A killed app may have left questions and a turn open. Neither can go on, so they are closed here.
		const items = appendEvent(expirePendingPermissions(stored), { type: 'turn_end' }, newUuid)
		const chat = new ChatFile(entryId, items)
		open.set(entryId, chat)
		return chat
	}

	change(change: (items: ChatItem[]) => ChatItem[]): void {
		this.items = change(this.items).slice(-TRANSCRIPT_MAX_ITEMS)
		this.#timer ??= setTimeout(() => void this.write(), WRITE_DELAY_MS)
	}

	/** Writes the changes that the file lacks. If the disk is full, the write is repeated later. */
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
