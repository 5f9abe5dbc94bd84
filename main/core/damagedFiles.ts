import { concat, defer, from, Subject } from 'rxjs'

const noted = new Set<string>()
const untold: string[] = []
const news = new Subject<string>()

/** Where copies of damaged files are, each told once a start. Most are read before a page is there to hear it. */
export const damagedFiles = defer(() => concat(from(untold.splice(0)), news))

export function noteDamaged(copy: string): void {
	if (noted.has(copy)) return
	noted.add(copy)
	if (news.observed) news.next(copy)
	else untold.push(copy)
}
