import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import '../app/styles.css'
import { OurBoard } from './OurBoard'
import { ReferenceBoard } from './ReferenceBoard'

// ?draw=reference&nodes=2000&dark
const wanted = new URLSearchParams(location.search)
const count = Number(wanted.get('nodes') ?? 300)
document.documentElement.classList.toggle('dark', wanted.has('dark'))

const Board = wanted.get('draw') === 'reference' ? ReferenceBoard : OurBoard
const givenAt = performance.now()

/** Tells the benchmark when the board stood on the screen. */
function Opening() {
	useEffect(() => {
		const tell = () => Object.assign(globalThis, { openedInMs: performance.now() - givenAt })
		requestAnimationFrame(() => requestAnimationFrame(tell))
	}, [])
	return <Board count={count} />
}
createRoot(document.getElementById('root')!).render(<Opening />)
