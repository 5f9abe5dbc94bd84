import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'

// Each test file gets user data of its own, set before anything asks for a path.
const userData = mkdtempSync(join(tmpdir(), 'vellora-test-'))
process.env.VELLORA_USER_DATA = userData
afterAll(() => rmSync(userData, { recursive: true, force: true }))
