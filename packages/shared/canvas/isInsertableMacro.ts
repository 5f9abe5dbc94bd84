const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** Whether a value from outside the app is a template for the canvas. */
export const isInsertableMacro = (value: unknown): boolean =>
	isRecord(value) &&
	typeof value.id === 'string' &&
	typeof value.name === 'string' &&
	Array.isArray(value.nodes) &&
	Array.isArray(value.edges) &&
	value.nodes.every((node) => isRecord(node) && typeof node.tempId === 'string' && typeof node.type === 'string')
