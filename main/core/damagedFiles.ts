import { concat, defer, from, Subject } from 'rxjs'

const noted = new Set<string>()
const untold: string[] = []
const news = new Subject<string>()

/**
 * Emits the path of each copy that was kept of a damaged file, once per run of the app. Most files are read before a
 * page listens, so the paths wait in `untold` until then.
 */
export const damagedFiles = defer(() => concat(from(untold.splice(0)), news))

export function noteDamaged(copy: string): void {
	if (noted.has(copy)) return
	noted.add(copy)
	if (news.observed) news.next(copy)
	else untold.push(copy)
}
