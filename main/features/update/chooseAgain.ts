import { appVersion } from '../../core/appVersion'
import { isChosenAsNewest, startAgainAtEnd } from '../../core/launch'
import { isNewerVersion, unpackedVersions } from './versions'

/** Set for a start that goes on from here: once is enough, should the start program see an order of its own. */
const CHOSEN_AGAIN = 'VELLORA_CHOSEN_AGAIN'

const wasChosenAgain = Boolean(process.env[CHOSEN_AGAIN])
delete process.env[CHOSEN_AGAIN]

/** Whoever clicks the icon while an update is being unpacked starts the old version. True: the new one follows this process. */
export function chooseAgain(): boolean {
	const hasNewer = () => unpackedVersions().some((version) => isNewerVersion(version, appVersion))
	if (!isChosenAsNewest || wasChosenAgain || !hasNewer()) return false
	startAgainAtEnd(process.argv.slice(2), { [CHOSEN_AGAIN]: '1' })
	return true
}
