/*
 * Checks the import rules on small source trees. Each row writes one importing file into a
 * temporary folder of its own, next to a fixed set of targets, and expects either no message or
 * exactly one that contains the given words.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

const { findWrongImports } = await import('./floors.mjs' as string)

test.each([
	['what stands below', 'renderer/nodes/a.ts', "import { b } from '../canvas/b'", undefined],
	['its own room, by a name that another room has too', 'renderer/canvas/a.ts', "import './nodes/b'", undefined],
	['what stands above', 'renderer/canvas/a.ts', "import type { B } from '../nodes/b'", 'stands above'],
	['it lazily', 'renderer/canvas/a.ts', "const load = () => import('../nodes/b')", 'stands above'],
	['a room beside', 'renderer/agent/a.ts', "import { b } from '../settings/b'", 'stands beside'],
	['a feature above', 'main/features/jobs/a.ts', "vi.mock('../agent/b')", 'stands above'],
	['a feature without a floor', 'main/features/jobs/a.ts', "export * from '../new/b'", 'has no floor'],
	['the other process', 'renderer/core/a.ts', "import { b } from '../../main/core/b'", 'share nothing'],
	['Node.js', 'packages/shared/a.ts', "import { join } from 'node:path'", 'no Node'],
])('a file that imports %s', (_what, file, source, refusal) => {
	const root = mkdtempSync(join(tmpdir(), 'floors-'))
	onTestFinished(() => rmSync(root, { recursive: true }))
	const write = (path: string, text: string) => {
		mkdirSync(dirname(join(root, path)), { recursive: true })
		writeFileSync(join(root, path), text)
	}
	// The search lists all four folders and would throw if one were missing.
	for (const folder of ['main', 'packages', 'plugins', 'renderer']) mkdirSync(join(root, folder))
	// An import is only judged by its floor if its target exists, so these empty files are needed
	// for the refusals. `canvas/nodes/b.ts` belongs to the room `renderer/canvas`, because only
	// the first two folders count there.
	for (const room of ['canvas/nodes', 'canvas', 'nodes', 'settings']) write(`renderer/${room}/b.ts`, '')
	for (const room of ['core', 'features/agent', 'features/new']) write(`main/${room}/b.ts`, '')
	write(file, source)
	expect(findWrongImports(root)).toEqual(refusal ? [expect.stringContaining(refusal)] : [])
})
