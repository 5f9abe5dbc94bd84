import { createRoot } from 'react-dom/client'
import '../app/styles.css'
import { OurBoard } from './OurBoard'
import { ReferenceBoard } from './ReferenceBoard'

// ?draw=reference&nodes=2000&dark
const wanted = new URLSearchParams(location.search)
const count = Number(wanted.get('nodes') ?? 300)
document.documentElement.classList.toggle('dark', wanted.has('dark'))

const Board = wanted.get('draw') === 'reference' ? ReferenceBoard : OurBoard
createRoot(document.getElementById('root')!).render(<Board count={count} />)
