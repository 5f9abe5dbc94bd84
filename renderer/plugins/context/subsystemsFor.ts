import type { PluginManifest } from '#shared'
import type { CanvasSubsystems } from '../canvas/canvasSubsystems'
import { lateWired } from './lateWiring'
import { isTrusted, restrictCanvasForSafeTier, restricted } from './trustTiers'

type Name = keyof CanvasSubsystems

/**
 * The parts of the plugin API that only the canvas window has, as the plugin's trust allows. `wire` replaces the
 * stand-ins in `subsystems` by the real parts.
 */
export function subsystemsFor(manifest: PluginManifest) {
	const runRefused = isTrusted(manifest) ? undefined : { run: restricted('workflow.run') }
	// The two rules differ: the canvas is narrowed only for `safe`, but `run` is refused for
	// everything except `trusted`.
	const allow: { [Key in Name]?: (given: CanvasSubsystems[Key]) => CanvasSubsystems[Key] } = {
		...(manifest.trust === 'safe' && { canvas: restrictCanvasForSafeTier }),
		...(runRefused && { workflow: (workflow) => ({ ...workflow, ...runRefused }) }),
	}
	const late = {
		canvas: lateWired(manifest.id, 'canvas', { parts: ['selection'] }),
		node: lateWired(manifest.id, 'node', { parts: ['runtime'] }),
		workflow: lateWired(manifest.id, 'workflow', { members: runRefused }),
		template: lateWired(manifest.id, 'template'),
	}
	const subsystems = Object.fromEntries(
		Object.entries(late).map(([name, { standIn }]) => [name, standIn]),
	) as unknown as CanvasSubsystems

	function wire<Key extends Name>(name: Key, given: CanvasSubsystems[Key]): void {
		const allowed = allow[name]?.(given) ?? given
		subsystems[name] = allowed
		late[name].replay(allowed)
	}
	return {
		subsystems,
		wire(given: Partial<CanvasSubsystems>): void {
			for (const name of Object.keys(given) as Name[]) wire(name, given[name]!)
		},
	}
}
