import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { onTestFinished } from 'vitest'

export interface AgentBehaviour {
	/** The user isn't signed in. The agent reports that when a session starts, or at the first prompt. */
	signedOut?: 'start' | 'prompt'
	/** The agent can't continue earlier conversations. */
	forgets?: boolean
	diesAtStart?: boolean
	/** What the agent prints before it dies. */
	complaint?: string
	/** The agent doesn't start the app's tools. Real agents do this in folders that the user doesn't trust. */
	leavesToolsOut?: boolean
	/**
	 * The agent asks for permission before it calls a tool of the app. It names the tool in the way of this real agent.
	 */
	asksAs?: 'claude' | 'opencode' | 'gemini'
}

/**
 * Installs a stand-in for a coding agent and returns a PATH on which the app finds it. The agent takes each line of a
 * prompt as a command: `say Hello`, `ask edit notes.txt`, `run ffmpeg -version`, `call read_canvas`, `wait`, `die` and
 * more. `later say Hello` is done when the app wakes the agent.
 */
export function installAgent(bin = 'claude-agent-acp', behaviour: AgentBehaviour = {}) {
	const folder = mkdtempSync(join(tmpdir(), 'vellora-agent-'))
	onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
	const behave = (next: AgentBehaviour) => writeFileSync(join(folder, 'behaviour.json'), JSON.stringify(next))
	behave(behaviour)

	const program = join(import.meta.dirname, 'standInAgent.mjs')
	const bins = join(folder, 'bin')
	mkdirSync(bins)
	const script = `[ "$1" = --version ] && echo 1.2.3 && exit\nexec "${process.execPath}" "${program}" "${folder}" "$@"`
	const install = (bin: string) => writeFileSync(join(bins, bin), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
	install(bin)
	return { path: `${bins}${delimiter}${process.env.PATH}`, folder, bins, behave, install }
}
