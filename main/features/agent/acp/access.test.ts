/*
 * Pins down what an agent may do without the user's consent, in three steps: which paths it can
 * reach, which programs it can run in terminals, and which tool calls pass by themselves. The
 * suites work on real files and real processes, so they share one folder tree that is built once
 * before them. The path rules come first, because the file methods, the terminals' working folder
 * and the approvals are all tested against the same workspace.
 */
import { existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { beforeAll, describe, expect, test } from 'vitest'
import { userDataDir } from '../../../core/paths'
import { mayApprove, pickAutoPermissionOption } from './autoApproval'
import { fileMethods, pathWithin } from './fileAccess'
import { terminalMethods } from './terminalMethods'
import { filterTerminalEnv, refuseCommand, TERMINAL_POLICY } from './terminalPolicy'
import type { ToolCall } from './toolCalls'

const workspace = join(userDataDir, 'workspace')
const outside = join(userDataDir, 'outside')

// `mkdirSync` isn't recursive here, so the user data folder must exist already and hold neither
// folder yet, or the whole setup throws.
beforeAll(() => {
	process.env.SHELL = ''
	for (const folder of [workspace, outside]) mkdirSync(folder)
	writeFileSync(join(workspace, 'notes.txt'), 'one\ntwo\nthree')
	writeFileSync(join(outside, 'secret.txt'), 'secret')
	symlinkSync(outside, join(workspace, 'folder-out'))
	// The target doesn't exist, so the link can't be resolved like `folder-out`. Writing through
	// it would nevertheless create `new.txt` outside the workspace.
	symlinkSync(join(outside, 'new.txt'), join(workspace, 'dangling'))
	// A relative target starts from the link's own folder: `twice` leads to `dangling`, and that
	// one leads outside. `loop` leads to itself and never resolves.
	symlinkSync('dangling', join(workspace, 'twice'))
	symlinkSync('loop', join(workspace, 'loop'))
})

describe('files', () => {
	// The allowed rows include the folder itself, a path whose folders don't exist yet, and
	// `..notes.txt`, which is an ordinary name although it begins with two dots.
	test.each([
		['notes.txt', true],
		['', true],
		['new/deep/file.txt', true],
		['..notes.txt', true],
		['../outside/secret.txt', false],
		['folder-out/secret.txt', false],
		['folder-out/new.txt', false],
		['dangling', false],
		['twice', false],
		['loop', false],
	])('an agent may touch %j in its folder: %s', async (path, isAllowed) => {
		expect((await pathWithin(workspace, join(workspace, path))) !== undefined).toBe(isAllowed)
	})

	test('"~" is the home folder', async () => {
		expect(await pathWithin(homedir(), '~/notes.txt')).toMatch(/notes\.txt$/)
		// Tells the home folder from a folder in the workspace that is literally called `~`, which
		// would be allowed.
		expect(await pathWithin(workspace, '~/notes.txt')).toBeUndefined()
	})

	test('it reads lines, writes into new folders, and hears why it may not', async () => {
		const files = fileMethods(workspace)
		const path = join(workspace, 'notes.txt')
		const read = (part: object) => files['fs/read_text_file']({ path, content: '', ...part })
		expect(await read({})).toEqual({ content: 'one\ntwo\nthree' })
		expect(await read({ line: 2, limit: 1 })).toEqual({ content: 'two' })
		await files['fs/write_text_file']({ path: join(workspace, 'a/b.txt'), content: 'new' })
		expect(readFileSync(join(workspace, 'a/b.txt'), 'utf8')).toBe('new')
		const writing = files['fs/write_text_file']({ path: join(workspace, 'dangling'), content: 'out' })
		await expect(writing).rejects.toMatchObject({ code: -32000, message: 'Access denied: path not allowed' })
		// The refusal must come before anything is written, so the rejected promise alone isn't
		// enough.
		expect(existsSync(join(outside, 'new.txt'))).toBe(false)
	})
})

describe('terminals', () => {
	test.each([
		['ffmpeg', undefined],
		[' FFMPEG.exe ', undefined],
		['/usr/bin/ffmpeg', 'names a path'],
		['bash', 'is a shell'],
		['cmd.exe', 'is a shell'],
		['python', 'allowlist (ffmpeg, ffprobe, ffplay)'],
		['', 'A command is required'],
	])('%j: %s', (command, refusal) => {
		// An undefined `refusal` stays undefined and so demands that the command is allowed.
		// Otherwise a part of the message is enough.
		expect(refuseCommand(command)).toEqual(refusal && expect.stringContaining(refusal))
	})

	test('programs get the little that they need, and no secret', () => {
		const own = { PATH: '/bin', HOME: '/home/mei', GEMINI_API_KEY: 'x' }
		// The app's own `PATH` wins over the requested one. `MONKEY` stays although it contains
		// "KEY", so names can't be judged by a plain substring search.
		const requested = { PATH: '/evil', API_KEY: 'x', MY_TOKEN: 'x', FFREPORT: 'level=32', 'a-b': 'x', MONKEY: 'yes' }
		expect(filterTerminalEnv(requested, own)).toEqual({
			PATH: '/bin',
			HOME: '/home/mei',
			FFREPORT: 'level=32',
			MONKEY: 'yes',
		})
	})

	test('it runs programs in its folder, a few at a time, for a while, and reads the end of what they print', async () => {
		const policy = { ...TERMINAL_POLICY, allowedCommands: ['sleep', 'seq', 'pwd'], timeoutMs: 1000, maxTerminals: 2 }
		const { methods, releaseAll } = terminalMethods(workspace, policy)
		const create = (command: string, ...args: string[]) => methods['terminal/create']({ command, args })
		const wait = (terminalId: string) => methods['terminal/wait_for_exit']({ terminalId })

		const counting = await create('seq', '3000')
		expect(await wait(counting.terminalId)).toEqual({ exitCode: 0, signal: null })
		// The limit counts from the end: "2999" and "3000" with their line breaks are exactly 10
		// bytes.
		expect(methods['terminal/output']({ ...counting, outputByteLimit: 10 })).toEqual({
			output: '2999\n3000\n',
			truncated: true,
			completed: true,
			exitStatus: { exitCode: 0, signal: null },
		})
		const sleeping = await create('sleep', '60')
		// `counting` has ended but wasn't released, so it still takes a place. With `sleeping`
		// that makes 2, and the third is refused.
		await expect(create('pwd')).rejects.toThrow('Refused: at most 2 terminals may run at once. Release one first.')
		expect(await wait(sleeping.terminalId)).toMatchObject({ timedOut: true, signal: 'SIGKILL' })
		methods['terminal/release'](sleeping)
		// `terminal/output` throws at once instead of returning a promise, hence the function
		// around the call.
		expect(() => methods['terminal/output'](sleeping)).toThrow('Terminal not found')
		const where = await create('pwd')
		await wait(where.terminalId)
		expect(methods['terminal/output'](where).output).toBe(`${workspace}\n`)
		await expect(methods['terminal/create']({ command: 'pwd', cwd: outside })).rejects.toMatchObject({ code: -32000 })
		releaseAll()
	})
})

describe('"Auto-approve"', () => {
	// Without a path the list stays empty, as when an agent doesn't say what it edits.
	const call = (kind: string | undefined, path?: string, title = ''): ToolCall => ({
		id: 'call-1',
		title,
		kind,
		status: 'pending',
		paths: path === undefined ? [] : [join(workspace, path)],
	})
	// For the app's own tools the name must match as a whole: arguments may follow after a colon,
	// even with a line break in them, but neither a longer name nor a second command after a
	// semicolon.
	test.each([
		['reading', call('read', 'notes.txt'), true],
		['reading elsewhere', call('read', '../outside/secret.txt'), false],
		['editing', call('edit', 'notes.txt'), true],
		['editing nobody knows what', call('edit'), false],
		['editing a shell file', call('edit', '../.bashrc'), false],
		['editing hooks', call('edit', '.claude/settings.json'), false],
		['editing servers', call('edit', 'sub/opencode.json'), false],
		['running', call('execute', undefined, 'ffmpeg'), false],
		['an unknown kind', call(undefined, undefined, 'rm -rf build'), false],
		['the app’s own tool', call('other', undefined, 'mcp__vellora-canvas__read_canvas'), true],
		['another tool', call('other', undefined, 'run vellora-canvas_x'), false],
		['one of its skills', call('other', undefined, 'vellora-skills_read_skill'), true],
		[
			'its own tool with all it is asked for',
			call('other', undefined, 'vellora-canvas_read_node: {"node":"a\nb"}'),
			true,
		],
		['its own tool as shown', call('other', undefined, 'read_canvas (vellora-canvas MCP Server)'), true],
		['its own tool by the call’s id', { ...call('other', undefined, '{}'), id: 'mcp_vellora-canvas_ping-17-1' }, true],
		['a tool that begins like one', call('other', undefined, 'mcp__vellora-canvas__read_canvas_files'), false],
		['a tool of a like server', call('other', undefined, 'mcp__vellora-canvas_x__read_canvas'), false],
		['a command that begins like one', call('other', undefined, 'vellora-canvas_ping; rm -rf build'), false],
	])('%s', async (_what, toolCall, isApproved) => {
		// False doesn't mean refused: `AcpSession` then asks the user.
		expect(await mayApprove(toolCall, workspace)).toBe(isApproved)
	})

	test('never says "always" when "once" will do', () => {
		// The order matters: `allow_always` stands before `allow_once`, so taking the first option
		// that allows would fail. Cutting the list from the end then removes the better choices
		// one by one, until just the refusal is left to pick.
		const options = ['reject_once', 'allow_always', 'allow_once'].map((kind) => ({ id: kind, label: '', kind }))
		expect(pickAutoPermissionOption(options)?.id).toBe('allow_once')
		expect(pickAutoPermissionOption(options.slice(0, 2))?.id).toBe('allow_always')
		expect(pickAutoPermissionOption(options.slice(0, 1))?.id).toBe('reject_once')
	})
})
