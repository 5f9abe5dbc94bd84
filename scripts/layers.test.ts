/*
 * Checks the import rules on small source trees made for the purpose. Each row of the table names
 * one file and its text; the test writes that file into a temporary tree of empty modules, runs
 * `findWrongImports` on the tree's root and compares the messages. A row without a refusal expects
 * an empty list.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

/**
 * The cast to `string` keeps TypeScript from resolving the path, so the function is typed `any`.
 */
const { findWrongImports } = await import('./layers.mjs' as string)

test.each([
	['a lower layer', 'renderer/nodes/a.ts', "import { b } from '../canvas/b'", undefined],
	['its own folder, by a name that another layer has too', 'renderer/canvas/a.ts', "import './nodes/b'", undefined],
	['a type of a higher layer', 'renderer/canvas/a.ts', "import type { B } from '../nodes/b'", 'in a higher layer'],
	['a higher layer lazily', 'renderer/canvas/a.ts', "const load = () => import('../nodes/b')", 'in a higher layer'],
	['another folder of its layer', 'renderer/agent/a.ts', "import { b } from '../settings/b'", 'in the same layer'],
	['a higher feature', 'main/features/jobs/a.ts', "vi.mock('../agent/b')", 'in a higher layer'],
	['a feature without a layer', 'main/features/jobs/a.ts', "export * from '../new/b'", 'has no layer'],
	['the other process', 'renderer/core/a.ts', "import { b } from '../../main/core/b'", 'only share code in packages/'],
	['nothing, but has the name of another', 'renderer/nodes/B.tsx', '', "can't tell"],
	['Node.js', 'packages/shared/a.ts', "import { join } from 'node:path'", 'neither Node.js'],
])('a file that imports %s', (_what, file, source, refusal) => {
	const root = mkdtempSync(join(tmpdir(), 'layers-'))
	// Registered before anything is written, so the folder also goes when a later step or the
	// expectation fails.
	onTestFinished(() => rmSync(root, { recursive: true }))
	const write = (path: string, text: string) => {
		mkdirSync(dirname(join(root, path)), { recursive: true })
		writeFileSync(join(root, path), text)
	}
	for (const folder of ['main', 'packages', 'plugins', 'renderer']) mkdirSync(join(root, folder))
	// These are the targets of the rows' imports. The row with `B.tsx` has no import at all: its
	// message comes from lying beside `nodes/b.ts`, a name that differs only in case.
	for (const folder of ['canvas/nodes', 'canvas', 'nodes', 'settings']) write(`renderer/${folder}/b.ts`, '')
	for (const folder of ['core', 'features/agent', 'features/new']) write(`main/${folder}/b.ts`, '')
	write(file, source)
	// The list must hold exactly one message, so a second complaint about the same file fails too.
	expect(findWrongImports(root)).toEqual(refusal ? [expect.stringContaining(refusal)] : [])
})
