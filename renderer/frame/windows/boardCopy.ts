import { type Board, type BoardChanges, changesSince, keepUnchangedLists, mergeBoards, newUuid } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { noteFailedSave } from './saveNote'

/** `hold` sends nothing if more nodes have changed, because it may run for every typed letter and every frame. */
const MOST_HELD = 100

interface SaveOptions {
	/** Names the save in error reports. */
	context: string
	/** The board is being cleared. The main window drops its unsaved changes too, and can't undo this. */
	clear?: boolean
	/**
	 * The last save before the page or the canvas closes. The main process accepts it even if another window has saved
	 * first, because this window can't save again.
	 */
	isLast?: boolean
}

/** A window's copy of a board. It keeps windows from undoing each other's changes. */
export class BoardCopy<Content extends Board> {
	constructor(
		/** The window's id. It is sent with the notice of each save, so that the window recognises its own saves. */
		private readonly owner: string,
		readonly canvasId: string,
		/** The board as this window and the main process last agreed on it. */
		public agreed: Content,
		/** The `updatedAt` of the board that was last read. 0 if there was none. */
		private basedOn = 0,
		/**
		 * The board that was last opened or sent, so that the next save can send only changes. If this is `undefined`, such
		 * as after another window's save, the next save sends the whole board, unless it `isLast`.
		 */
		private sent?: { content: Board; savedAs: string },
	) {}

	/**
	 * `overtaken`: another window may have saved first, so take in the stored board and save again. `failed`: the board
	 * couldn't be saved, and the user has been told. Throws if the main process refuses the board itself.
	 */
	async save(content: Content, { context, clear, isLast }: SaveOptions): Promise<'saved' | 'overtaken' | 'failed'> {
		const follows = this.sent?.savedAs
		// Only changes are sent if possible, because serialising a large board takes longer than a closing page has.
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
			// The disk has refused the board, but the main process keeps it and writes it as soon as it can.
			if (code === 'INTERNAL') this.agreed = content
			else this.sent = undefined
			if (code === 'VALIDATION_FAILED') throw error
			noteFailedSave(this.canvasId, error, context)
			return 'failed'
		}
	}

	/** Sends the changes that are about to be saved. The main process saves them itself if this page ends before. */
	hold(content: Content): void {
		const changes = changesSince([this.agreed], content)
		// While a whole board is animated, each frame changes all of its nodes.
		if (!changes || changes.nodes.set.length > MOST_HELD) return
		ipcClient.canvas.holdChanges.emit({ ...changes, canvasId: this.canvasId, savedBy: this.owner })
	}

	/** All that differs from `agreed` or from the last board sent, because the main process may have either of them. */
	private changesOf(content: Content): BoardChanges | undefined {
		return changesSince([this.agreed, this.sent?.content ?? this.agreed], content)
	}

	/**
	 * Reads the board that another window has saved, and calls `takeIn` with it, if there is one. `takeIn` has to `merge`
	 * it at once, because a save of this window that succeeds in between would look undone.
	 */
	async readTheirs(takeIn: (theirs: Board) => void): Promise<void> {
		let agreed: Content
		let board: Awaited<ReturnType<typeof ipcClient.canvas.load.invoke>>
		do {
			agreed = this.agreed
			board = await ipcClient.canvas.load.invoke({ canvasId: this.canvasId })
			// If a save of this window has succeeded during the `await`, `board` may lack its changes. It would then look as
			// if the other window had undone these changes, so the board is read again.
		} while (this.agreed !== agreed)
		this.basedOn = board?.updatedAt ?? 0
		this.sent = undefined
		if (isBoardShape(board)) takeIn(board)
	}

	/** Adds the changes made here since `agreed` to the board that another window has saved. */
	merge(ours: Content, received: Content): Content {
		const theirs = { ...received, ...keepUnchangedLists(received, this.agreed) }
		const merged = mergeBoards(this.agreed, ours, theirs)
		this.agreed = theirs
		return merged
	}
}

export const isBoardShape = (value: unknown): value is Board => {
	const board = value as Partial<Board> | null
	return Array.isArray(board?.nodes) && Array.isArray(board.edges) && Array.isArray(board.layers)
}
