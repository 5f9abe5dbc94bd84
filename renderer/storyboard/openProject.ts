import { create, type StoreApi, type UseBoundStore } from 'zustand'
import { DEFAULT_PROJECT_ID } from '#shared'
import { useWorkspace, type WorkspaceState } from '../canvas/workspace/useWorkspace'

const projectOf = ({ projectId = DEFAULT_PROJECT_ID }: Pick<WorkspaceState, 'projectId'>): string => projectId

/** The project of the canvas on screen: its script nodes show one storyboard. What takes time notes it at the beginning. */
export const openProject = (): string => projectOf(useWorkspace.getState())
export const useOpenProject = (): string => useWorkspace(projectOf)

const everything = (state: unknown) => state

const useSelected = <State, Part>(
	of: (projectId: string) => UseBoundStore<StoreApi<State>>,
	select = everything as (state: State) => Part,
): Part => of(useOpenProject())(select)

/** What the page keeps for each project: scenes, shots and entities of another one have the same ids. */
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
