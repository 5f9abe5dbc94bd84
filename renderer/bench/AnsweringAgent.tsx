/*
 * Plays an agent that writes without end, as a load for the chat panel; no real agent runs. The
 * effect puts a session into the stores, sends a long text as one event and then goes on in small
 * pieces from a timer, which stops on unmount.
 */
import { useEffect } from 'react'
import { AgentChatPanel } from '../agent/AgentChatPanel'
import { hearAgents } from '../agent/events'
import { useAgent } from '../agent/useAgent'
import { useWorkspace } from '../canvas/workspace/useWorkspace'

/**
 * The session in the store and the events share this id, which ties them together.
 */
const SESSION = 'answering'
/** As fast as quick models write. */
const PIECE_MS = 10
/**
 * With a piece each 10 ms that is up to 1200 characters a second.
 */
const PIECE_LENGTH = 12

const CHAPTER = `
## A chapter of the film

The **harbour** wakes up under a grey sky, and nobody notices the small boat that leaves. We follow it with one slow
move of the camera, past *nets and ropes*, until only its wake is left. The music has not begun yet; there are gulls,
an engine, and [the wind](https://example.com/wind).

1. The boat leaves the quay, seen from above
2. A hand lets go of a \`rope\`
3. The wake, for three seconds

| shot | seconds | sound |
|---|---|---|
| quay | 4 | gulls |
| rope | 2 | engine |

\`\`\`js
const shots = ['quay', 'rope', 'wake']
for (const [index, shot] of shots.entries()) {
	// Each begins where the one before it ends.
	console.log(index * 4, shot)
}
\`\`\`
`

/** The panel of an agent that has written a long answer and goes on writing. */
export function AnsweringAgent() {
	useEffect(() => {
		useWorkspace.setState({ isAgentOpen: true })
		useAgent.setState({
			session: { id: SESSION, cliId: '', cliName: 'Agent', traceId: '' },
			status: 'thinking',
			isRead: true,
		})
		const say = (text: string) => hearAgents({ sessionId: SESSION, event: { type: 'message_delta', text } })
		say(CHAPTER.repeat(20))
		let said = 0
		const timer = setInterval(() => {
			say(CHAPTER.slice(said, said + PIECE_LENGTH))
			// Starts over at the end of the chapter. If it had 100 characters, the piece at 96
			// would have only 4, and the next would begin at 108 % 100 = 8.
			said = (said + PIECE_LENGTH) % CHAPTER.length
		}, PIECE_MS)
		return () => clearInterval(timer)
	}, [])
	return <AgentChatPanel />
}
