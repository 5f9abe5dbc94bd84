import { parentPort, workerData } from 'node:worker_threads'
import { type DocumentBytes, readDocument } from './readDocument'

// A failure ends the thread with its error, which is what the main process hears.
parentPort?.postMessage(await readDocument(workerData as DocumentBytes))
