import { homedir } from 'node:os'
import { join } from 'node:path'
import { findProgram } from './findProgram'
import { type HelperResult, runHelper, runPowerShell } from './runHelper'

export interface MessageOptions {
	title: string
	message: string
}

export interface QuestionOptions extends MessageOptions {
	/** If the user closes the dialog, that counts as the first button. */
	buttons: [string, string]
}

export interface FileFilter {
	name: string
	/** In lower case and without the dot. An empty list stands for all files. */
	extensions: string[]
}

/** Includes endings in upper case, which cameras use and some systems treat as different. */
const patternsOf = ({ extensions }: FileFilter): string[] =>
	extensions.length > 0 ? extensions.flatMap((ending) => [`*.${ending}`, `*.${ending.toUpperCase()}`]) : ['*']

export interface OpenOptions {
	title: string
	folder?: boolean
	multiple?: boolean
	filters?: FileFilter[]
}

export interface SaveOptions {
	title: string
	/** A file name, or a whole path. */
	defaultPath: string
	filters?: FileFilter[]
}

/** The system's own dialogs, shown by its helper programs. */
export interface Dialogs {
	message(options: MessageOptions): Promise<void>
	error(options: MessageOptions): Promise<void>
	/** The index of the chosen button. */
	question(options: QuestionOptions): Promise<number>
	/** The chosen paths; none when the user cancelled. */
	open(options: OpenOptions): Promise<string[]>
	save(options: SaveOptions): Promise<string | undefined>
}

const lines = ({ output }: HelperResult) => output.split(/\r?\n/).filter(Boolean)

const notShown = ({ errorOutput }: HelperResult) => new Error(`No dialog could be shown: ${errorOutput.trim()}`)

/**
 * Throws if the helper program has shown no dialog. Use this for helpers that exit with 0 whatever the user answers.
 * The exception is macOS, where a cancelled dialog fails with error -128.
 */
async function throwIfNotShown(running: Promise<HelperResult>): Promise<HelperResult> {
	const result = await running
	if (result.code !== 0 && !result.errorOutput.includes('(-128)')) throw notShown(result)
	return result
}

function zenity(program: string, signal?: AbortSignal): Dialogs {
	const run = async (...args: string[]) => {
		const result = await runHelper(program, args, signal)
		// Code 1 means "no" or "cancel". Together with such an error text, it means that no dialog was shown.
		if (result.code > 1 || (result.code === 1 && /cannot open display|Failed to open/i.test(result.errorOutput))) {
			throw notShown(result)
		}
		return result
	}
	const text = ({ title, message }: MessageOptions) => [`--title=${title}`, '--no-markup', `--text=${message}`]
	const filters = (all: FileFilter[] = []) =>
		all.map((one) => `--file-filter=${one.name} | ${patternsOf(one).join(' ')}`)
	return {
		message: async (options) => void (await run('--info', ...text(options))),
		error: async (options) => void (await run('--error', ...text(options))),
		question: async ({ buttons, ...options }) => {
			const { code } = await run(
				'--question',
				...text(options),
				`--ok-label=${buttons[1]}`,
				`--cancel-label=${buttons[0]}`,
				'--default-cancel',
			)
			return code === 0 ? 1 : 0
		},
		open: async (options) =>
			lines(
				await run(
					'--file-selection',
					`--title=${options.title}`,
					...(options.folder ? ['--directory'] : []),
					...(options.multiple ? ['--multiple', '--separator=\n'] : []),
					...filters(options.filters),
				),
			),
		save: async (options) =>
			lines(
				await run(
					'--file-selection',
					'--save',
					'--confirm-overwrite',
					`--title=${options.title}`,
					`--filename=${startPath(options)}`,
					...filters(options.filters),
				),
			)[0],
	}
}

function kdialog(program: string, signal?: AbortSignal): Dialogs {
	const run = (title: string, ...args: string[]) => runHelper(program, ['--title', title, ...args], signal)
	const filter = (all: FileFilter[] = []) => all.map((one) => `${one.name} (${patternsOf(one).join(' ')})`).join('\n')
	return {
		message: async ({ title, message }) => void (await run(title, '--msgbox', message)),
		error: async ({ title, message }) => void (await run(title, '--error', message)),
		question: async ({ title, message, buttons }) => {
			const { code } = await run(title, '--yesno', message, '--yes-label', buttons[1], '--no-label', buttons[0])
			return code === 0 ? 1 : 0
		},
		open: async ({ title, folder, multiple, filters }) =>
			lines(
				folder
					? await run(title, '--getexistingdirectory', homedir())
					: await run(
							title,
							'--getopenfilename',
							homedir(),
							filter(filters),
							...(multiple ? ['--multiple', '--separate-output'] : []),
						),
			),
		save: async (options) =>
			lines(await run(options.title, '--getsavefilename', startPath(options), filter(options.filters)))[0],
	}
}

/** Scripts read their texts as arguments, so that no text can become part of a script. */
function appleScript(signal?: AbortSignal): Dialogs {
	const run = (script: string, ...args: string[]) =>
		throwIfNotShown(runHelper('osascript', ['-e', `on run argv\n${script}\nend run`, ...args], signal))
	const show = (icon: string) => async (options: MessageOptions) =>
		void (await run(
			`display dialog (item 2 of argv) with title (item 1 of argv) buttons {"OK"} default button 1 with icon ${icon}`,
			options.title,
			options.message,
		))
	return {
		message: show('note'),
		error: show('stop'),
		question: async ({ title, message, buttons }) => {
			const script =
				'display dialog (item 2 of argv) with title (item 1 of argv) buttons {item 3 of argv, item 4 of argv} default button 1\nreturn button returned of result'
			return (await run(script, title, message, ...buttons)).output.trim() === buttons[1] ? 1 : 0
		},
		open: async ({ title, folder, multiple, filters = [] }) => {
			const isAnyFile = filters.some(({ extensions }) => extensions.length === 0)
			const types = isAnyFile ? [] : filters.flatMap(({ extensions }) => extensions)
			const ofType = types.length > 0 && !folder ? ' of type (items 2 thru -1 of argv)' : ''
			const choose = `choose ${folder ? 'folder' : 'file'} with prompt (item 1 of argv)${ofType}${multiple ? ' with multiple selections allowed' : ''}`
			const script = `set chosen to (${choose})\nif class of chosen is not list then set chosen to {chosen}\nset found to ""\nrepeat with one in chosen\nset found to found & POSIX path of one & linefeed\nend repeat\nreturn found`
			return lines(await run(script, title, ...types))
		},
		save: async ({ title, defaultPath }) =>
			lines(
				await run(
					'return POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv))',
					title,
					defaultPath,
				),
			)[0],
	}
}

function powerShell(signal?: AbortSignal): Dialogs {
	const run = (script: string, ...values: string[]) => {
		// The values are sent as base64, because PowerShell could run parts of a plain text as code.
		const data = Buffer.from(JSON.stringify(values)).toString('base64')
		// The inner brackets make a list of the values. Without them, the PowerShell of Windows takes them for one value.
		const whole = `Add-Type -AssemblyName System.Windows.Forms; [Console]::OutputEncoding = [Text.Encoding]::UTF8; $v = @(([Text.Encoding]::UTF8.GetString([Convert]::FromBase64String('${data}')) | ConvertFrom-Json)); ${script}`
		const encoded = Buffer.from(whole, 'utf16le').toString('base64')
		return throwIfNotShown(runPowerShell(['-STA', '-EncodedCommand', encoded], signal))
	}
	/** Enter presses the `preset` button. */
	const box = (buttons: string, icon: string, preset = 'Button1') =>
		`[Windows.Forms.MessageBox]::Show($v[1], $v[0], '${buttons}', '${icon}', '${preset}')`
	const filter = (all: FileFilter[] = []) => all.map((one) => `${one.name}|${patternsOf(one).join(';')}`).join('|')
	return {
		message: async ({ title, message }) => void (await run(box('OK', 'Information'), title, message)),
		error: async ({ title, message }) => void (await run(box('OK', 'Error'), title, message)),
		question: async ({ title, message, buttons }) => {
			const text = `${message}\n\n${buttons[1]}?`
			return (await run(box('YesNo', 'Warning', 'Button2'), title, text)).output.trim() === 'Yes' ? 1 : 0
		},
		open: async ({ title, folder, multiple, filters }) =>
			lines(
				folder
					? await run(
							'$d = New-Object Windows.Forms.FolderBrowserDialog; $d.Description = $v[0]; if ($d.ShowDialog() -eq "OK") { $d.SelectedPath }',
							title,
						)
					: await run(
							`$d = New-Object Windows.Forms.OpenFileDialog; $d.Title = $v[0]; $d.Filter = $v[1]; $d.Multiselect = $${Boolean(multiple)}; if ($d.ShowDialog() -eq "OK") { $d.FileNames }`,
							title,
							filter(filters),
						),
			),
		save: async ({ title, defaultPath, filters }) =>
			lines(
				await run(
					'$d = New-Object Windows.Forms.SaveFileDialog; $d.Title = $v[0]; $d.Filter = $v[1]; $d.FileName = $v[2]; if ($d.ShowDialog() -eq "OK") { $d.FileName }',
					title,
					filter(filters),
					defaultPath,
				),
			)[0],
	}
}

const startPath = ({ defaultPath }: SaveOptions) =>
	defaultPath.includes('/') ? defaultPath : join(homedir(), defaultPath)

/**
 * The dialogs of this system. Call this for each dialog, because a helper program may be installed while the app runs.
 * The signal closes an open dialog.
 */
export function systemDialogs(signal?: AbortSignal): Dialogs {
	if (process.platform === 'darwin') return appleScript(signal)
	if (process.platform === 'win32') return powerShell(signal)
	const zenityPath = findProgram('zenity')
	if (zenityPath) return zenity(zenityPath, signal)
	const kdialogPath = findProgram('kdialog')
	if (kdialogPath) return kdialog(kdialogPath, signal)
	throw new Error('No dialog can be shown: install zenity or kdialog')
}
