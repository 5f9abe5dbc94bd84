/** The first version of each model line that refuses the setting; 407 means 4.7. Other lines count as refusing it. */
const WITHOUT_TEMPERATURE = { opus: 407, sonnet: 500, haiku: 505 }
const WITHOUT_FORCED_TOOLS = { opus: 505, sonnet: 505, haiku: Infinity }

/**
 * Whether the model's version is the one in `since` or a later one. `false` for the oldest models, such as
 * "claude-3-opus", and for those of other vendors, which are sent all settings.
 */
function isSince(modelId: string, since: Record<string, number | undefined>): boolean {
	// What follows the version may be a date: "claude-opus-4-20250514".
	const [, line = '', major, minor = 0] = /claude-([a-z]+)-(\d+)(?:-(\d{1,2})(?!\d))?/.exec(modelId) ?? []
	return major !== undefined && Number(major) * 100 + Number(minor) >= (since[line] ?? 0)
}

export const takesTemperature = (modelId: string): boolean => !isSince(modelId, WITHOUT_TEMPERATURE)
export const takesForcedTools = (modelId: string): boolean => !isSince(modelId, WITHOUT_FORCED_TOOLS)
