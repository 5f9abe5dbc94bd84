import type { CanvasNode } from '#shared'
import { type WorkflowTemplate, workflows } from './workflows'

interface TemplateDef {
	id: string
	/** `workflow` puts nodes on the board; all others are what their plugins make of them. */
	kind: string
	spec: unknown
}

const definitions = new Map<string, TemplateDef>()

/** Things to begin with, which plugins share with one another. */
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
