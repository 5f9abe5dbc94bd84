import { useWorkspace } from '../useWorkspace'

/** Opens the library to give that node a style, whatever is selected by then. */
export const openLibraryFor = (nodeId: string): void => useWorkspace.setState({ library: { nodeId } })

export const closeLibrary = (): void => useWorkspace.setState({ library: undefined })

export const toggleLibrary = (): void => useWorkspace.setState(({ library }) => ({ library: library ? undefined : {} }))

export const saveAsStyle = (nodeId: string): void => useWorkspace.setState({ styleSourceId: nodeId })

export const closeStyleDialog = (): void => useWorkspace.setState({ styleSourceId: undefined })
