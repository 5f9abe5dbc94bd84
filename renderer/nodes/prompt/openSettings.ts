import { ipcClient } from '../../app/ipcClient'

/** The tabs of the settings window that mend what keeps a generation from running. */
export type MendingTab = 'ai_providers' | 'model_router'

export const openSettings = (tab: MendingTab): void => void ipcClient.windows.open.invoke({ role: 'settings', tab })
