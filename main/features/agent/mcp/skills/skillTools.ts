import type { McpTool } from '../mcpMethods'
import { applySkills, buildTransitionSchedule, listSkillsTool } from './promptSkillTools'
import { readSkill } from './readSkill'

/** The tools for prompt skills and recipes. All of them only read. */
export const skillTools = (dirs: string[]): McpTool[] => [
	listSkillsTool(dirs),
	applySkills,
	buildTransitionSchedule,
	readSkill(dirs),
]
