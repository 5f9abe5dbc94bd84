import { createInProjects } from '../openProject'

/** The entity that people look at closely. All script nodes of a project show the same one. */
export const useOpenEntity = createInProjects<{ id?: string }>({})

export const openEntity = (id: string | undefined): void => useOpenEntity.setState({ id })
