import { create } from 'zustand'

/** Each opening of the window starts with what people have. */
export const useManagerView = create(() => ({ tabId: 'plugins' }))

export const showManagerTab = (tabId: string): void => useManagerView.setState({ tabId })
