import { joinScripts, type ParsedScript, type ScriptRecord } from '#shared'
import { scriptsStore } from '../scripts/store'
import { numberScenes } from './openScript'
import { projectsStore } from './store'

export interface NewScript {
	id: string
	rawText: string
	result: ParsedScript
	/** Goes on after the scenes of the newest script. */
	append?: boolean
}

/** Makes a parsed screenplay the newest one. What people have made for scenes that stay the same stays too. */
export async function keepScript({ id, rawText, result, append }: NewScript): Promise<ScriptRecord> {
	const project = await projectsStore.getActive()
	return await scriptsStore.create((scripts) => {
		const createdAt = Date.now()
		const before = append ? scripts[0] : undefined
		const whole = before ? joinScripts(before.result, result) : result
		return {
			id,
			createdAt,
			updatedAt: createdAt,
			rawText: before ? `${before.rawText}\n\n${rawText}` : rawText,
			result: { ...whole, scenes: numberScenes(whole.scenes, scripts, project) },
		}
	})
}
