import { useEffect, useState } from 'react'
import type { ListedSkill } from '#skills'
import { ipcClient } from '../../core/ipcClient'

let listed: Promise<ListedSkill[]> | undefined

/** Loads the skills and keeps them, because they stay the same as long as the app runs. */
function listSkills(): Promise<ListedSkill[]> {
	listed ??= ipcClient.skills.list.invoke().catch(() => {
		listed = undefined
		return []
	})
	return listed
}

export function useSkills(): ListedSkill[] {
	const [skills, setSkills] = useState<ListedSkill[]>([])
	useEffect(() => void listSkills().then(setSkills), [])
	return skills
}
