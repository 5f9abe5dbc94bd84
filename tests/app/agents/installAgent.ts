import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { onTestFinished } from 'vitest'

export interface AgentBehaviour {
	/** Where it says that nobody is signed in: when a session begins, or only at a prompt. */
	signedOut?: 'start' | 'prompt'
	/** It knows no earlier conversation. */
	forgets?: boolean
	diesAtStart?: boolean
	/** What it prints then. */
	complaint?: string
	/** As in folders that nobody trusts. */
	leavesToolsOut?: boolean
	/** It asks leave before it calls one of our tools, and names it as this one does. */
	asksAs?: 'claude' | 'opencode' | 'gemini'
}

/**
 * Puts a stand-in for a coding agent on the PATH that is answered, named as a real one. Each line of a prompt is
 * something that it does: `say Hello`, `ask edit notes.txt`, `run ffmpeg -version`,
 * `call read_canvas`, `wait`, `die` and more; `later say Hello` waits until the app wakes it.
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
