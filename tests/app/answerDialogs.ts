import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { newUserData } from './startApp'

/** Notes what it is asked, and answers what the test has said before. `fillDisk` holds for it too, and must not end it. */
const HELPER = `#!/bin/sh
trap '' XFSZ
for word; do printf '%s\\n' "$word"; done >> "$0.asked"
[ -e "$0.ignored" ] && case "$*" in *"$(cat "$0.ignored")"*) exec sleep 600;; esac
[ -e "$0.chosen" ] && cat "$0.chosen"
exit "$(cat "$0.code" 2>/dev/null || echo 0)"`

/** Stands for the system's dialogs. Start the app with `PATH: dialogs.path`. */
export function answerDialogs() {
	const folder = newUserData()
	const helper = join(folder, 'zenity')
	writeFileSync(helper, HELPER, { mode: 0o700 })
	return {
		path: `${folder}:${process.env.PATH}`,
		/** What the user picks in a dialog for files. */
		choose: (path: string) => writeFileSync(`${helper}.chosen`, `${path}\n`),
		/** Questions are answered with "Cancel" from now on, or with the other button. */
		agree: (agrees: boolean) => writeFileSync(`${helper}.code`, agrees ? '0' : '1'),
		/** Boxes with these words stand there until the app closes them. */
		ignore: (words: string) => writeFileSync(`${helper}.ignored`, words),
		asked: () => (existsSync(`${helper}.asked`) ? readFileSync(`${helper}.asked`, 'utf8') : ''),
	}
}
