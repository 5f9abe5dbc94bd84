import { create } from 'zustand'

/** The entity that people look at closely. All script nodes show the same project, and so the same one. */
export const useOpenEntity = create<{ id?: string }>()(() => ({}))

export const openEntity = (id: string | undefined): void => useOpenEntity.setState({ id })
