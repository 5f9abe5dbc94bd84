import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { LocaleProvider } from '../app/locale'
import '../app/styles.css'
import { Folder } from './Folder'
import { mediaBoard } from './mediaBoard'
import { OurBoard } from './OurBoard'
import { ReferenceBoard } from './ReferenceBoard'
import { seededBoard } from './seededBoard'
import { standInBridge } from './standInBridge'

// ?draw=reference&whole&nodes=2000&dark, or in place of the nodes ?media or ?files=5000
const wanted = new URLSearchParams(location.search)
document.documentElement.classList.toggle('dark', wanted.has('dark'))

const Board = wanted.get('draw') === 'reference' ? ReferenceBoard : OurBoard
const board = wanted.has('media') ? mediaBoard() : seededBoard(Number(wanted.get('nodes') ?? 300))
globalThis.pageBridge = standInBridge()
const givenAt = performance.now()

/** Tells the benchmark when the board stood on the screen. */
function Opening() {
	useEffect(() => {
		const tell = () => Object.assign(globalThis, { openedInMs: performance.now() - givenAt })
		requestAnimationFrame(() => requestAnimationFrame(tell))
	}, [])
	return <Board board={board} isWhole={wanted.has('whole')} />
}
createRoot(document.getElementById('root')!).render(
	<LocaleProvider>{wanted.has('files') ? <Folder count={Number(wanted.get('files'))} /> : <Opening />}</LocaleProvider>,
)
