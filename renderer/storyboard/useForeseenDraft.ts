import { useEffect, useState } from 'react'
import { ipcClient } from '../core/ipcClient'
import type { ParsePlan } from './scriptSources'

const DELAY_MS = 400

export type ForeseenDraft = NonNullable<Awaited<ReturnType<typeof ipcClient.scripts.foresee.invoke>>>

/** What the text would change in the newest script, once its writing has rested for a moment. `draft` names that script. */
export function useForeseenDraft(payload: ParsePlan['payload'], draft: string | undefined): ForeseenDraft | undefined {
	const [foreseen, setForeseen] = useState<ForeseenDraft>()
	const source = payload && draft && JSON.stringify(payload)
	// biome-ignore lint/correctness/useExhaustiveDependencies: another draft is the reason to ask again
	useEffect(() => {
		if (!source) {
			setForeseen(undefined)
			return
		}
		let isOld = false
		const timer = setTimeout(async () => {
			// What is wrong with a document is said when it is read.
			const answer = await ipcClient.scripts.foresee.invoke(JSON.parse(source)).catch(() => null)
			if (!isOld) setForeseen(answer ?? undefined)
		}, DELAY_MS)
		return () => {
			isOld = true
			clearTimeout(timer)
		}
	}, [source, draft])
	return foreseen
}
