import type { SettingsTabId } from '../../frame/windows/openSettings'

/**
 * The error for something that was not even tried. Its message is shown as it is, and says all that the user can do
 * about it.
 */
export class Refusal extends Error {
	constructor(
		message: string,
		/** The tab of the settings where the user can solve the problem. */
		readonly tab?: SettingsTabId,
	) {
		super(message)
	}
}
