const PATIENCE_MS = 1000

/** Whether a README can be formatted within `PATIENCE_MS`. Some are written so that it takes minutes. */
export function isReadInTime(text: string): Promise<boolean> {
	const worker = new Worker(new URL('./readmeTrial.ts', import.meta.url), { type: 'module' })
	return new Promise<boolean>((resolve) => {
		worker.addEventListener('error', () => resolve(false))
		worker.addEventListener('message', ({ data }) => {
			if (data === 'done') return resolve(true)
			worker.postMessage(text)
			setTimeout(() => resolve(false), PATIENCE_MS)
		})
	}).finally(() => worker.terminate())
}
