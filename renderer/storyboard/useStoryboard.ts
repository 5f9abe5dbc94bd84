import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { buildOutlineTree, buildScriptOutline, TIME_OF_DAY_LABELS } from '#shared'
import { type TextKey, useLocale } from '../core/locale'
import { isFlat } from './chapters'
import { useOpenProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import { buildSceneRecords, scenesByHand } from './sceneRecords'

const NONE = {}

/** The project's newest script with the user's changes. All script nodes of the project show the same. */
export function useStoryboard() {
	const { t, locale } = useLocale()
	const project = { projectId: useOpenProject() }
	const script = useQuery(queryCatalog.script.latestForProject.queryOptions(project))
	const shots = useQuery(queryCatalog.project.getShots.queryOptions(project))
	const routes = useQuery(queryCatalog.project.getSceneFieldRoutes.queryOptions(project))
	const numbers = useQuery(queryCatalog.project.getShotNumbers.queryOptions(project))
	const queries = [script, shots, routes, numbers]

	const result = script.data?.result
	const stored = shots.data ?? NONE
	const fieldRoutes = routes.data ?? NONE
	// biome-ignore lint/correctness/useExhaustiveDependencies: `t` follows the language
	const records = useMemo(() => {
		const timeLabel = (time: string) =>
			TIME_OF_DAY_LABELS[time] ? t(`timeOfDay.${time}` as TextKey) : (TIME_OF_DAY_LABELS[time] ?? time)
		return buildSceneRecords(result, stored, fieldRoutes, { timeLabel, colon: t('storyboard.colon') })
	}, [result, stored, fieldRoutes, locale])
	// Chapters without a title are named only where they are shown, because that name depends on the language.
	const roots = useMemo(
		() => buildOutlineTree(buildScriptOutline(result, stored), result?.outline, () => ''),
		[result, stored],
	)
	return {
		/** The parsed scenes. `undefined` while there is no script. */
		scenes: result?.scenes,
		/** The scenes with the user's changes. */
		scenesByHand: useMemo(() => result && scenesByHand(result.scenes, stored), [result, stored]),
		/** Names the current draft, so it changes whenever the screenplay does. */
		draft: script.data ? `${script.data.id} ${script.data.updatedAt}` : undefined,
		records,
		roots,
		flat: isFlat(roots),
		isLoading: queries.some(({ isLoading }) => isLoading),
		isRefetching: script.isRefetching,
		error: queries.find(({ error }) => error)?.error,
		reload: () => queries.forEach((query) => void query.refetch()),
	}
}
export type Storyboard = ReturnType<typeof useStoryboard>
