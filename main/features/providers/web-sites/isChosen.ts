import type { Chosen } from '../sessions/pageScript'

/** False when there is no such control. What it doesn't offer, or doesn't take, ends the order. */
export function isChosen(chosen: Chosen, site: string, control: string, value: string): boolean {
	if (chosen === 'absent') throw new Error(`${site}'s ${control} control does not offer ${value}`)
	if (chosen === 'unchanged') throw new Error(`${site} did not switch its ${control} control to ${value}`)
	return chosen !== 'missing'
}
