import type { CanvasNode } from '#shared'
import { type WorkflowTemplate, workflows } from './workflows'

interface TemplateDef {
	id: string
	/** A `workflow` adds nodes to the board. For other kinds `instantiate` returns the `spec` for the plugin to use. */
	kind: string
	spec: unknown
}

const definitions = new Map<string, TemplateDef>()

/** The templates that plugins register. Each plugin can use those of all others. */
export const templates = {
	register: (definition: TemplateDef): void => void definitions.set(definition.id, definition),
	list: (kind?: string): TemplateDef[] =>
		[...definitions.values()].filter((definition) => kind === undefined || definition.kind === kind),
	instantiate(id: string): CanvasNode[] | unknown {
		const definition = definitions.get(id)
		if (!definition) throw new Error(`template "${id}" not registered`)
		const { kind, spec } = definition
		if (kind !== 'workflow') return spec
		const { template } = Object(spec) as { template?: WorkflowTemplate }
		if (!template) throw new Error(`workflow template "${id}" has no spec.template`)
		const workflowId = `template:${id}`
		workflows.register({ id: workflowId, template })
		return workflows.instantiate(workflowId)
	},
}
