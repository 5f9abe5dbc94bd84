import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { LocaleProvider } from '../core/locale'
import '../ui/styles.css'
import { Folder } from './Folder'
import { mediaBoard } from './mediaBoard'
import { OurBoard } from './OurBoard'
import { ReferenceBoard } from './ReferenceBoard'
import { Shots } from './Shots'
import { seededBoard } from './seededBoard'
import { standInBridge } from './standInBridge'

// The query of the page's address says what to draw, such as `?draw=reference&whole&nodes=2000&answering&dark`. In
// place of `nodes` it can name `media`, `files=5000` or `shots=300`.
const wanted = new URLSearchParams(location.search)
document.documentElement.classList.toggle('dark', wanted.has('dark'))

const Board = wanted.get('draw') === 'reference' ? ReferenceBoard : OurBoard
const board = wanted.has('media') ? mediaBoard() : seededBoard(Number(wanted.get('nodes') ?? 300))
globalThis.pageBridge = standInBridge()
const givenAt = performance.now()

/** Tells the benchmark how long it took until the board was on the screen. */
function Opening() {
	useEffect(() => {
		const tell = () => Object.assign(globalThis, { openedInMs: performance.now() - givenAt })
		requestAnimationFrame(() => requestAnimationFrame(tell))
	}, [])
	return <Board board={board} isWhole={wanted.has('whole')} isAnswering={wanted.has('answering')} />
}
function Wanted() {
	if (wanted.has('files')) return <Folder count={Number(wanted.get('files'))} />
	if (wanted.has('shots')) return <Shots count={Number(wanted.get('shots'))} />
	return <Opening />
}
createRoot(document.getElementById('root')!).render(
	<LocaleProvider>
		<Wanted />
	</LocaleProvider>,
)
