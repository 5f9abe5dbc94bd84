import { create } from 'zustand'

/** The window always opens with the tab of installed plugins. */
export const useManagerView = create(() => ({ tabId: 'plugins' }))

export const showManagerTab = (tabId: string): void => useManagerView.setState({ tabId })
