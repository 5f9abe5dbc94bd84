import type { SettingsTabId } from '../../frame/windows/openSettings'

/** An error whose message is shown as it is, without a sentence such as "Image generation failed" around it. */
export class Refusal extends Error {
	constructor(
		message: string,
		/** The tab of the settings where the user can solve the problem. */
		readonly tab?: SettingsTabId,
	) {
		super(message)
	}
}
