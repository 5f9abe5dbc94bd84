/** The window of the canvas; the others are named by their role. */
export const isMainWindowPage = (): boolean => !new URLSearchParams(location.search).has('window')
