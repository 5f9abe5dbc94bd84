import { ipcClient } from '../ipcClient'

export const closeRoleWindow = (): void => void ipcClient.window.close.invoke().catch(() => {})
