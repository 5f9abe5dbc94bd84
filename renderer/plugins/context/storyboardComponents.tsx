/*
 * Offers the storyboard's components to plugins by name without loading them at start.
 * `onFirstUse` wraps each component so that its module is imported at the first render, while the
 * hook is imported directly, because a hook must be callable at once. Plugins get an entry from
 * `resolve` and the valid names from `list`.
 */
import { type ComponentType, lazy, Suspense } from 'react'
import { useCanvasShotProduction } from '../../storyboard/production/useCanvasShotProduction'

/** Loads a component when it is first shown, because most windows never show a storyboard. */
function onFirstUse<Props extends object>(load: () => Promise<ComponentType<Props>>) {
	// Created once per component, outside the returned function. Inside it, each render would make
	// a new component type, and React would discard the state of the old one.
	const Loaded = lazy(async () => ({ default: (await load()) as ComponentType<object> }))
	return (props: Props) => (
		<Suspense>
			<Loaded {...props} />
		</Suspense>
	)
}

export const STORYBOARD_COMPONENTS = Object.freeze({
	ShotsPane: onFirstUse(async () => (await import('../../storyboard/shots/ShotsPane')).ShotsPane),
	AssetsPane: onFirstUse(async () => (await import('../../storyboard/entities/AssetsPane')).AssetsPane),
	BreakdownRail: onFirstUse(async () => (await import('../../storyboard/BreakdownRail')).BreakdownRail),
	CanvasShotProductionProvider: onFirstUse(
		async () => (await import('../../storyboard/production/CanvasShotProductionProvider')).CanvasShotProductionProvider,
	),
	useCanvasShotProduction,
})

const names = Object.keys(STORYBOARD_COMPONENTS)

export const storyboardComponents = {
	resolve(name: string): unknown {
		// Looks at own keys only, so `resolve('toString')` throws instead of returning an
		// inherited function.
		if (Object.hasOwn(STORYBOARD_COMPONENTS, name)) {
			return STORYBOARD_COMPONENTS[name as keyof typeof STORYBOARD_COMPONENTS]
		}
		throw new Error(
			`[plugin-host] storyboardComponents("${name}") is not registered. Valid names: ${names.join(', ')}.`,
		)
	},
	// Returns a copy, because the error text in `resolve` uses `names` too.
	list: () => [...names],
}
