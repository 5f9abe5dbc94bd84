import { unique, uuidsIn } from '#shared'
import { ipcClient } from './ipcClient'
import { onPush } from './pageBridge'

type Holder = () => unknown

const holders = new Set<Holder>()

/**
 * Protects media files from deletion while only this page needs them, for example for undo steps. `held` returns plain
 * data that contains the ids of these files.
 */
export function holdFiles(held: Holder): () => void {
	holders.add(held)
	return () => void holders.delete(held)
}

/**
 * Answers the main process when it asks which files this page still needs. If something fails here, no answer is sent,
 * and so no file is deleted.
 */
export const answerForFiles = (): (() => void) =>
	onPush('files:asked', async (question) => {
		const held = await Promise.all(Array.from(holders, (held) => held()))
		const texts = [...held, shown(), await databases(), { ...localStorage }, { ...sessionStorage }].map(textOf)
		ipcClient.unusedFiles.hearPage.emit({ question, ids: unique(texts.flatMap(uuidsIn)) })
	})

/**
 * The page's HTML, with the ids of the files on screen. Empty for the job records, because they also show files that
 * nothing needs any more.
 */
const shown = (): string => (/[?&]window=records\b/.test(location.search) ? '' : document.body.innerHTML)

/** The value as JSON, to search it for ids. Texts inside it are searched too, because plugins store JSON in JSON. */
const textOf = (value: unknown): string =>
	JSON.stringify(value, (_name, inner) => (inner instanceof Map || inner instanceof Set ? [...inner] : inner)) ?? ''

/** The content of all IndexedDB databases, because plugins may keep ids of files there. */
async function databases(): Promise<unknown[]> {
	const found = await indexedDB.databases()
	return await Promise.all(found.map(({ name }) => readDatabase(name!)))
}

async function readDatabase(name: string): Promise<unknown[]> {
	const database = await resultOf(indexedDB.open(name))
	try {
		const stores = [...database.objectStoreNames]
		if (stores.length === 0) return []
		const reading = database.transaction(stores)
		return await Promise.all(
			stores.map((store) => {
				const records = reading.objectStore(store)
				return Promise.all([resultOf(records.getAll()), resultOf(records.getAllKeys())])
			}),
		)
	} finally {
		database.close()
	}
}

const resultOf = <Result>(request: IDBRequest<Result>): Promise<Result> =>
	new Promise((resolve, reject) => {
		request.onsuccess = () => resolve(request.result)
		request.onerror = () => reject(request.error)
	})
