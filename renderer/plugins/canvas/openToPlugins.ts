import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { nodeJobRuntime } from '../context/jobEvents'
import { pluginManager } from '../host/PluginManager'
import { canvasFacade } from './canvasFacade'
import { templates } from './templates'
import { workflows } from './workflows'

/** Gives plugins the canvas once its board is loaded, because loading would replace earlier changes. */
export function openToPlugins(): () => void {
	const wire = () => {
		if (!useWorkspace.getState().isOpen) return
		stop()
		pluginManager.wire({ canvas: canvasFacade, node: nodeJobRuntime, workflow: workflows, template: templates })
	}
	const stop = useWorkspace.subscribe(wire)
	wire()
	return stop
}
