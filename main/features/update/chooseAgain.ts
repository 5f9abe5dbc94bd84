import { appVersion } from '../../core/appVersion'
import { isChosenAsNewest, startAgainAtEnd } from '../../core/launch'
import { isNewerVersion, unpackedVersions } from './versions'

/**
 * Set for the process that `chooseAgain` starts, so that this process doesn't start the app once more. Otherwise the
 * app would start again and again if the launcher kept choosing the old version.
 */
const CHOSEN_AGAIN = 'VELLORA_CHOSEN_AGAIN'

const wasChosenAgain = Boolean(process.env[CHOSEN_AGAIN])
delete process.env[CHOSEN_AGAIN]

/**
 * Starts the newest version after this process, if the launcher chose this one before the newest was unpacked. That
 * happens when the user opens the app during an update. Returns `true` if this process has to end.
 */
export function chooseAgain(): boolean {
	const hasNewer = () => unpackedVersions().some((version) => isNewerVersion(version, appVersion))
	if (!isChosenAsNewest || wasChosenAgain || !hasNewer()) return false
	startAgainAtEnd(process.argv.slice(2), { [CHOSEN_AGAIN]: '1' })
	return true
}
