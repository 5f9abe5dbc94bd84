import { useEffect } from 'react'
import { ipcClient } from '../core/ipcClient'
import { useOpenProject } from './openProject'
import { type ForeseenDraft, setPanelState, usePanelState } from './parseRun'
import type { ParsePlan } from './scriptSources'

const DELAY_MS = 400

/**
 * What parsing a node's text would change in the newest script. It is asked once the user has stopped typing for a
 * moment. `draft` names the state of that script.
 */
export function useForeseenDraft(
	nodeId: string,
	payload: ParsePlan['payload'],
	draft: string | undefined,
): ForeseenDraft | undefined {
	const projectId = useOpenProject()
	const { foreseen } = usePanelState(nodeId)
	const source = payload && JSON.stringify(payload)
	const isKnown = foreseen?.source === source && foreseen?.draft === draft
	useEffect(() => {
		if (!source || !draft || isKnown) return
		let isOld = false
		const timer = setTimeout(async () => {
			// Errors are ignored here, because the user sees them when the document is parsed.
			const answer = await ipcClient.scripts.foresee.invoke({ ...JSON.parse(source), projectId }).catch(() => null)
			if (!isOld) setPanelState(nodeId, { foreseen: answer ? { ...answer, source, draft } : undefined })
		}, DELAY_MS)
		return () => {
			isOld = true
			clearTimeout(timer)
		}
	}, [nodeId, projectId, source, draft, isKnown])
	return source && draft ? foreseen : undefined
}
