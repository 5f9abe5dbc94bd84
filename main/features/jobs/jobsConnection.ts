import type Database from 'better-sqlite3'
import { Failure, reason } from '#shared'
import { beginAnew, isDamaged, openJobsDatabase } from './openJobsDatabase'

const LOG_TAKEN_IN_MS = 500

/** Makes a statement, or hands out the one made before. */
export type Prepare = (sql: string) => Database.Statement

interface Connection {
	database: Database.Database
	prepare: Prepare
	/** Resolves once what this turn of the event loop has changed is on disk. */
	written?: Promise<void>
}

/** Opens the database at its first use, not at import: only one instance of the app may do so. */
export class JobsConnection {
	#connection?: Connection
	#takingIn?: NodeJS.Timeout

	constructor(private readonly path: string) {}

	read<Result>(work: (prepare: Prepare) => Result): Result {
		return this.#use(({ prepare }) => work(prepare))
	}

	/**
	 * Runs the change at once, whole or not at all, and resolves once it is on disk. Changes of the same turn of the
	 * event loop get there together: the disk takes milliseconds for each trip, and hundreds of jobs may start at once.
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

	/** Gives the room of what was deleted back to the disk. */
	async shrink(): Promise<void> {
		while (this.#open().database.inTransaction) await this.#open().written?.catch(() => {})
		try {
			this.#use(({ database }) => database.exec('VACUUM'))
			this.#takeInLogSoon()
		} catch (error) {
			// It needs some room itself.
			console.warn('[jobs] the database keeps its size for now:', error)
		}
	}

	/** For the end of the app: the next one finds a single file. Whoever still comes opens it again. */
	close(): void {
		this.#connection?.database.close()
		this.#connection = undefined
	}

	/** Who copies the folder meanwhile gets the database and its log of different moments. */
	#takeInLogSoon(): void {
		this.#takingIn ??= setTimeout(() => {
			this.#takingIn = undefined
			const database = this.#connection?.database
			try {
				if (database?.inTransaction) this.#takeInLogSoon()
				// The other kinds wait for whoever reads, and the app with them.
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
				// A full disk ends a transaction by itself, with all that was changed in it.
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
		// Whoever has changed something hears of it; a change that failed by itself waits for nothing.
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
