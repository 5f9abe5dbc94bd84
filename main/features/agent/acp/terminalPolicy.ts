/** What agents may run through the app, and how much of it. */
export const TERMINAL_POLICY = {
	allowedCommands: ['ffmpeg', 'ffprobe', 'ffplay'],
	timeoutMs: 120_000,
	maxOutputBytes: 1_000_000,
	maxTerminals: 4,
}
export type TerminalPolicy = typeof TERMINAL_POLICY

const SHELL_COMMANDS =
	'sh bash zsh fish dash ksh csh tcsh ash cmd cmd.exe powershell powershell.exe pwsh pwsh.exe env nohup xargs sudo doas'.split(
		' ',
	)

/** The reason why the command is refused; `undefined` if it may run. */
export function refuseCommand(command: unknown, { allowedCommands } = TERMINAL_POLICY): string | undefined {
	if (typeof command !== 'string' || !command.trim()) return 'A command is required'
	const name = command.trim()
	if (/[/\\]/.test(name)) return `Refused: "${name}" names a path. Only bare command names on PATH are allowed.`
	const program = name.toLowerCase().replace(/\.exe$/, '')
	if (SHELL_COMMANDS.includes(program) || SHELL_COMMANDS.includes(name.toLowerCase()))
		return `Refused: "${name}" is a shell or launcher; it could run anything. Name the program itself.`
	if (allowedCommands.includes(program)) return undefined
	return `Refused: "${name}" is not in the terminal allowlist (${allowedCommands.join(', ')}).`
}

const TERMINAL_ENV_NAMES =
	'PATH HOME USER USERPROFILE APPDATA LOCALAPPDATA TMPDIR TEMP TMP LANG LC_ALL LC_CTYPE TERM SystemRoot SystemDrive PATHEXT WINDIR'.split(
		' ',
	)
const SECRET_NAME = /(^|_)(KEY|TOKEN|SECRET|PASSWORD|PASSWD|CREDENTIAL|COOKIE|SESSION)(_|$)/i

/**
 * The environment of a program: the user's basic variables, and others that the agent adds, unless a name suggests a
 * secret.
 */
export function filterTerminalEnv(requested: Record<string, unknown>, own: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
	const passed = TERMINAL_ENV_NAMES.filter((name) => own[name] !== undefined).map((name) => [name, own[name]])
	const added = Object.entries(requested).filter(
		([name, value]) =>
			typeof value === 'string' &&
			/^[A-Za-z_][A-Za-z0-9_]*$/.test(name) &&
			!TERMINAL_ENV_NAMES.includes(name) &&
			!SECRET_NAME.test(name),
	)
	return Object.fromEntries([...passed, ...added])
}
