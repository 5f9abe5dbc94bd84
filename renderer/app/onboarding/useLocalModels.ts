import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'

/** Whether a model server runs on this computer, and what it has. */
export const useLocalModels = () => useAnswer(queryOf(ipcClient.onboarding.probeOllama))
