import { parentPort, workerData } from 'node:worker_threads'
import { type DocumentBytes, readDocument } from './readDocument'

// An error ends the thread. The main process receives it as an `error` event of the worker.
parentPort?.postMessage(await readDocument(workerData as DocumentBytes))
