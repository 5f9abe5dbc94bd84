/** Runs at most `atOnce` tasks at the same time. The others wait, and start in the order in which they came. */
export function fewAtOnce(atOnce: number) {
	const waiting: (() => void)[] = []
	let running = 0
	return async <Result>(task: () => Promise<Result>): Promise<Result> => {
		if (running < atOnce) running++
		else await new Promise<void>((start) => waiting.push(start))
		try {
			return await task()
		} finally {
			const next = waiting.shift()
			if (next) next()
			else running--
		}
	}
}
