import { create, type StoreApi, type UseBoundStore } from 'zustand'
import { DEFAULT_PROJECT_ID } from '#shared'
import { useWorkspace, type WorkspaceState } from '../canvas/workspace/useWorkspace'

const projectOf = ({ projectId = DEFAULT_PROJECT_ID }: Pick<WorkspaceState, 'projectId'>): string => projectId

/**
 * The project of the open canvas. Async functions read it before their first `await`, because the user may open another
 * project meanwhile.
 */
export const openProject = (): string => projectOf(useWorkspace.getState())
export const useOpenProject = (): string => useWorkspace(projectOf)

const everything = (state: unknown) => state

const useSelected = <State, Part>(
	of: (projectId: string) => UseBoundStore<StoreApi<State>>,
	select = everything as (state: State) => Part,
): Part => of(useOpenProject())(select)

/**
 * Creates a store with a separate state for each project, because scenes, shots and entities of two projects can have
 * the same ids.
 */
export function createInProjects<State extends object>(initial: State) {
	const stores = new Map<string, UseBoundStore<StoreApi<State>>>()
	function of(projectId = openProject()) {
		const store = stores.get(projectId) ?? create<State>()(() => initial)
		stores.set(projectId, store)
		return store
	}
	return Object.assign(<Part = State>(select?: (state: State) => Part): Part => useSelected(of, select), {
		of,
		getState: () => of().getState(),
		setState: (change: Partial<State> | ((state: State) => Partial<State>)) => of().setState(change),
	})
}
