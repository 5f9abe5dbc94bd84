import { createInProjects } from '../openProject'

/** The entity that people look at closely, by its id or its key. All script nodes of a project show the same one. */
export const useOpenEntity = createInProjects<{ id?: string }>({})

export const openEntity = (id: string | undefined): void => useOpenEntity.setState({ id })
