import { unique, uuidsIn } from '#shared'
import { ipcClient } from './ipcClient'
import { onPush } from './pageBridge'

type Holder = () => unknown

const holders = new Set<Holder>()

/**
 * For what this page may still show though no file names it, such as undo steps. `held` gives all of it as plain data, and
 * saves first what can be saved: files that nobody names may be deleted.
 */
export function holdFiles(held: Holder): () => void {
	holders.add(held)
	return () => void holders.delete(held)
}

/** Answers the main process. Where something fails it hears nothing, and deletes nothing. */
export const answerForFiles = (): (() => void) =>
	onPush('files:asked', async (question) => {
		const held = await Promise.all(Array.from(holders, (held) => held()))
		const texts = [...held, shown(), await databases(), { ...localStorage }, { ...sessionStorage }].map(textOf)
		ipcClient.unusedFiles.hearPage.emit({ question, ids: unique(texts.flatMap(uuidsIn)) })
	})

/** Whatever holds it. Records don't count: they show everything that was ever made. */
const shown = (): string => (/[?&]window=records\b/.test(location.search) ? '' : document.body.innerHTML)

/** Texts within texts are looked through too: plugins store JSON in JSON. */
const textOf = (value: unknown): string =>
	JSON.stringify(value, (_name, inner) => (inner instanceof Map || inner instanceof Set ? [...inner] : inner)) ?? ''

/** Plugins may keep whatever they like there. */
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
