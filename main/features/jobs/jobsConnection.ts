import type Database from 'better-sqlite3'
import { Failure, reason } from '#shared'
import { beginAnew, isDamaged, openJobsDatabase } from './openJobsDatabase'

const LOG_TAKEN_IN_MS = 500

/** Makes a statement, or hands out the one made before. */
export type Prepare = (sql: string) => Database.Statement

interface Connection {
	database: Database.Database
	prepare: Prepare
	/** Resolves once the changes of this turn of the event loop are on disk. */
	written?: Promise<void>
}

/** Opens the database at its first use and not at import, because a second instance of the app must not open it. */
export class JobsConnection {
	#connection?: Connection
	#takingIn?: NodeJS.Timeout

	constructor(private readonly path: string) {}

	read<Result>(work: (prepare: Prepare) => Result): Result {
		return this.#use(({ prepare }) => work(prepare))
	}

	/**
	 * Runs the change at once, completely or not at all, and resolves when it is on disk. All changes in one turn of the
	 * event loop are written together, because each write takes milliseconds and hundreds of jobs may start at once.
	 */
	async write<Result>(change: (prepare: Prepare) => Result): Promise<Result> {
		const { result, written } = this.#use((connection) => {
			if (!connection.database.inTransaction) connection.written = this.#writeTogether(connection)
			const { database, prepare, written } = connection
			return { result: database.transaction(() => change(prepare))(), written }
		})
		await written
		return result
	}

	/** Makes the database file smaller after jobs were deleted. */
	async shrink(): Promise<void> {
		while (this.#open().database.inTransaction) await this.#open().written?.catch(() => {})
		try {
			this.#use(({ database }) => database.exec('VACUUM'))
			this.#takeInLogSoon()
		} catch (error) {
			// Shrinking the database needs free disk space, which may be missing.
			console.warn('[jobs] the database keeps its size for now:', error)
		}
	}

	/** Call this when the app ends, so that SQLite writes its log into the database. Later calls open it again. */
	close(): void {
		this.#connection?.database.close()
		this.#connection = undefined
	}

	/**
	 * Writes SQLite's log into the database soon after a change. Until then, a copy of the data folder may get a log that
	 * doesn't fit its database.
	 */
	#takeInLogSoon(): void {
		this.#takingIn ??= setTimeout(() => {
			this.#takingIn = undefined
			const database = this.#connection?.database
			try {
				if (database?.inTransaction) this.#takeInLogSoon()
				// `PASSIVE`, because the other kinds of checkpoint wait for readers and would block the app.
				else database?.pragma('wal_checkpoint(PASSIVE)')
			} catch (error) {
				console.warn('[jobs] the log stays beside the database for now:', error)
			}
		}, LOG_TAKEN_IN_MS).unref()
	}

	#writeTogether(connection: Connection): Promise<void> {
		const { database } = connection
		database.exec('BEGIN')
		const written = new Promise<void>((resolve, reject) => {
			setImmediate(() => {
				// If the disk is full, SQLite itself rolls the transaction back with all its changes.
				if (connection.written !== written || !database.inTransaction) {
					reject(new Failure(reason('databaseFull')))
					return
				}
				try {
					database.exec('COMMIT')
					this.#takeInLogSoon()
					resolve()
				} catch (error) {
					if (database.inTransaction) database.exec('ROLLBACK')
					reject(error)
				}
			})
		})
		// Prevents an unhandled rejection: `write` doesn't wait for this promise if the change itself has failed.
		written.catch(() => {})
		return written
	}

	#use<Result>(work: (connection: Connection) => Result): Result {
		try {
			return work(this.#open())
		} catch (error) {
			if (!isDamaged(error)) throw error
			this.close()
			return work(this.#connect(beginAnew(this.path)))
		}
	}

	#open(): Connection {
		return this.#connection ?? this.#connect(openJobsDatabase(this.path))
	}

	#connect(database: Database.Database): Connection {
		this.#connection = { database, prepare: preparedOnce(database) }
		return this.#connection
	}
}

function preparedOnce(database: Database.Database): Prepare {
	const statements = new Map<string, Database.Statement>()
	return (sql) => {
		const statement = statements.get(sql) ?? database.prepare(sql)
		statements.set(sql, statement)
		return statement
	}
}
