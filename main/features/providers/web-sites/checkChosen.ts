import type { Chosen } from '../sessions/pageScript'

/** `false` if there is no such control. Throws if the control doesn't offer the value, or doesn't switch to it. */
export function checkChosen(chosen: Chosen, site: string, control: string, value: string): boolean {
	if (chosen === 'absent') throw new Error(`${site}'s ${control} control does not offer ${value}`)
	if (chosen === 'unchanged') throw new Error(`${site} did not switch its ${control} control to ${value}`)
	return chosen !== 'missing'
}
