import type { McpTool } from '../mcpMethods'
import { applySkills, buildTransitionSchedule, listSkillsTool } from './promptSkillTools'
import { readSkill } from './readSkill'

/** None of them changes anything. */
export const skillTools = (dirs: string[]): McpTool[] => [
	listSkillsTool(dirs),
	applySkills,
	buildTransitionSchedule,
	readSkill(dirs),
]
