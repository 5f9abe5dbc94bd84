/** Whether this page is the main window, which shows the canvas. The URLs of other windows have `?window=<role>`. */
export const isMainWindowPage = (): boolean => !new URLSearchParams(location.search).has('window')
