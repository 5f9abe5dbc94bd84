import { createInProjects } from '../openProject'

/** The entity whose details are shown, by id or `entityKey`. All script nodes of a project show the same one. */
export const useOpenEntity = createInProjects<{ id?: string }>({})

export const openEntity = (id: string | undefined): void => useOpenEntity.setState({ id })
