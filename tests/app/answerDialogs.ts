import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { newUserData } from './startApp'

/**
 * Writes down each dialog, and answers as the test has chosen. It ignores the signal XFSZ, because `fillDisk` limits it
 * too.
 */
const HELPER = `#!/bin/sh
trap '' XFSZ
for word; do printf '%s\\n' "$word"; done >> "$0.asked"
[ -e "$0.ignored" ] && case "$*" in *"$(cat "$0.ignored")"*) exec sleep 600;; esac
[ -e "$0.chosen" ] && cat "$0.chosen"
exit "$(cat "$0.code" 2>/dev/null || echo 0)"`

/** Replaces the dialogs of the system. Start the app with `PATH: dialogs.path`. */
export function answerDialogs() {
	const folder = newUserData()
	const helper = join(folder, 'zenity')
	writeFileSync(helper, HELPER, { mode: 0o700 })
	return {
		path: `${folder}:${process.env.PATH}`,
		/** Sets the file that is picked in the next dialogs for files. */
		choose: (path: string) => writeFileSync(`${helper}.chosen`, `${path}\n`),
		/** Sets the answer to the next questions: the button that agrees, or "Cancel". */
		agree: (agrees: boolean) => writeFileSync(`${helper}.code`, agrees ? '0' : '1'),
		/** Dialogs with these words stay open until the app closes them. */
		ignore: (words: string) => writeFileSync(`${helper}.ignored`, words),
		asked: () => (existsSync(`${helper}.asked`) ? readFileSync(`${helper}.asked`, 'utf8') : ''),
	}
}
