import type { SettingsTabId } from '../../frame/windows/openSettings'

/** Why something was not even tried. Its message says all there is to do about it. */
export class Refusal extends Error {
	constructor(
		message: string,
		/** Where the settings mend it. */
		readonly tab?: SettingsTabId,
	) {
		super(message)
	}
}
