import { type Board, type BoardChanges, changesSince, keepUnchangedLists, mergeBoards, newUuid } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { noteFailedSave } from './saveNote'

/** Nodes that are sent with every letter or frame. */
const MOST_HELD = 100

interface SaveOptions {
	/** What failed, should it fail. */
	context: string
	/** Other windows drop what they hold and can't undo it. */
	clear?: boolean
	/** There is no time left to take in what someone else has saved. */
	isLast?: boolean
}

/** What someone who works on a canvas knows of it, so that nobody undoes what another one did. */
export class BoardCopy<Content extends Board> {
	constructor(
		/** Goes out with the notice of each save, so that its owner knows the own ones. */
		private readonly owner: string,
		readonly canvasId: string,
		/** The board as its owner and the main process last agreed on it. */
		public agreed: Content,
		/** When the board that was last read had been written; 0 when there was none. */
		private basedOn = 0,
		/** The board that changes can be told of: saved last, answered or not, or opened. Nothing once others have saved. */
		private sent?: { content: Board; savedAs: string },
	) {}

	/**
	 * `overtaken`: someone else has saved first; take that in and save again. `failed`: the disk did not take it; the person
	 * has been told. Throws when the main process refuses the board itself.
	 */
	async save(content: Content, { context, clear, isLast }: SaveOptions): Promise<'saved' | 'overtaken' | 'failed'> {
		const follows = this.sent?.savedAs
		// Putting a large board into words takes longer than a closing page has.
		const changes = follows || isLast ? this.changesOf(content) : undefined
		const origin = { canvasId: this.canvasId, clear, savedBy: this.owner, savedAs: newUuid() }
		this.sent = { content, savedAs: origin.savedAs }
		try {
			const { success } = changes
				? await ipcClient.canvas.saveChanges.invoke({ ...changes, ...origin, follows, isLast })
				: await ipcClient.canvas.save.invoke({ ...content, ...origin, basedOn: isLast ? undefined : this.basedOn })
			if (!success) return 'overtaken'
			this.agreed = content
			return 'saved'
		} catch (error) {
			const { code } = error as { code?: string }
			// What the disk did not take, the main process has all the same, and writes as soon as it can.
			if (code === 'INTERNAL') this.agreed = content
			else this.sent = undefined
			if (code === 'VALIDATION_FAILED') throw error
			noteFailedSave(this.canvasId, error, context)
			return 'failed'
		}
	}

	/** Has the main process write what will be saved in a moment, should this page end before. */
	hold(content: Content): void {
		const changes = changesSince([this.agreed], content)
		// While a whole board glides to new places, each frame changes all of it.
		if (!changes || changes.nodes.set.length > MOST_HELD) return
		ipcClient.canvas.holdChanges.emit({ ...changes, canvasId: this.canvasId, savedBy: this.owner })
	}

	/** Since all that the main process may have by now: it has not answered every save. */
	private changesOf(content: Content): BoardChanges | undefined {
		return changesSince([this.agreed, this.sent?.content ?? this.agreed], content)
	}

	/** Reads what someone else has saved. Nothing when there is no board. */
	async readTheirs(receive: (board: Board) => Content): Promise<Content | undefined> {
		let agreed: Content
		let board: Awaited<ReturnType<typeof ipcClient.canvas.load.invoke>>
		do {
			agreed = this.agreed
			board = await ipcClient.canvas.load.invoke({ canvasId: this.canvasId })
			// The answer may lack a save of this window that was agreed on meanwhile. `merge` would then take the changes of
			// that save for removed by the other window, so the board is read again.
		} while (this.agreed !== agreed)
		this.basedOn = board?.updatedAt ?? 0
		this.sent = undefined
		if (!isBoardShape(board)) return undefined
		const received = receive(board)
		return { ...received, ...keepUnchangedLists(received, this.agreed) }
	}

	/** What someone else has saved, with what has changed here since the last agreement. */
	merge(ours: Content, theirs: Content): Content {
		const merged = mergeBoards(this.agreed, ours, theirs)
		this.agreed = theirs
		return merged
	}
}

export const isBoardShape = (value: unknown): value is Board => {
	const board = value as Partial<Board> | null
	return Array.isArray(board?.nodes) && Array.isArray(board.edges) && Array.isArray(board.layers)
}
