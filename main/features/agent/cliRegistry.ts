import { type CliCaveat, reasonText } from '#shared'

/** A coding agent that speaks the Agent Client Protocol, and how it is started. */
export interface AgentCliSpec {
	id: string
	name: string
	/** Looked up on the user's PATH. */
	bin: string
	args: string[]
	/** The arguments that print the version; `undefined` if the program can't do that. */
	versionArgs?: string[]
	installHint?: string
	/** The command for signing in, if it isn't `bin`. */
	signInWith?: string
	/**
	 * The agent itself understands `/name` as the call of a recipe (`SKILL.md`). For other agents the app inserts the
	 * recipe's text.
	 */
	supportsSlashSkills?: true
	/** Environment variables that the agent gets only if it works in the workspace folder that the app has made. */
	ownWorkspaceEnv?: Record<string, string>
	caveats?: CliCaveat[]
}

const versionArgs = ['--version']
const npm = (name: string) => `npm install -g ${name}`
const pip = (name: string) => `pip install ${name}`
const script = (url: string) => `curl -fsSL ${url} | bash`

export const CLI_REGISTRY: AgentCliSpec[] = [
	{
		id: 'claude',
		name: 'Claude Code',
		bin: 'claude-agent-acp',
		args: [],
		installHint: npm('@agentclientprotocol/claude-agent-acp'),
		signInWith: 'claude-agent-acp --cli',
		supportsSlashSkills: true,
		caveats: [{ kind: 'billing', message: reasonText('claudeBilling') }],
	},
	{
		id: 'codex',
		name: 'OpenAI Codex CLI',
		bin: 'codex-acp',
		args: [],
		installHint: npm('@zed-industries/codex-acp'),
		signInWith: 'npx @openai/codex login',
	},
	{
		id: 'gemini',
		name: 'Gemini CLI',
		bin: 'gemini',
		args: ['--experimental-acp'],
		versionArgs,
		installHint: npm('@google/gemini-cli'),
		// Gemini CLI silently ignores the tools that it is given if the user hasn't marked the folder as trusted.
		ownWorkspaceEnv: { GEMINI_CLI_TRUST_WORKSPACE: 'true' },
		caveats: [{ kind: 'availability', message: reasonText('geminiEnded') }],
	},
	{
		id: 'goose',
		name: 'Goose',
		bin: 'goose',
		args: ['acp'],
		versionArgs,
		installHint: script('https://github.com/block/goose/releases/download/stable/download_cli.sh'),
	},
	{ id: 'kimi', name: 'Kimi CLI', bin: 'kimi', args: ['acp'], versionArgs, installHint: pip('kimi-cli') },
	{
		id: 'github-copilot',
		name: 'GitHub Copilot CLI',
		bin: 'copilot',
		args: ['--acp', '--stdio'],
		versionArgs,
		installHint: npm('@github/copilot'),
	},
	{ id: 'cline', name: 'Cline', bin: 'cline', args: ['--acp'], versionArgs, installHint: npm('cline') },
	{ id: 'openhands', name: 'OpenHands', bin: 'openhands', args: ['acp'], versionArgs, installHint: pip('openhands') },
	{
		id: 'augment',
		name: 'Augment Code (Auggie)',
		bin: 'auggie',
		args: ['--acp'],
		versionArgs,
		installHint: npm('@augmentcode/auggie'),
	},
	{
		id: 'blackbox',
		name: 'Blackbox AI',
		bin: 'blackbox',
		args: ['--experimental-acp'],
		versionArgs,
		installHint: script('https://blackbox.ai/install.sh'),
	},
	{
		id: 'qwen',
		name: 'Qwen Code',
		bin: 'qwen',
		args: ['--acp'],
		versionArgs,
		installHint: npm('@qwen-code/qwen-code'),
	},
	{
		id: 'qoder',
		name: 'Qoder CLI',
		bin: 'qodercli',
		args: ['--acp'],
		versionArgs,
		installHint: npm('@qoder-ai/qodercli'),
	},
	{
		id: 'kiro',
		name: 'Kiro CLI',
		bin: 'kiro-cli',
		args: ['acp'],
		versionArgs,
		installHint: script('https://cli.kiro.dev/install'),
	},
	{
		id: 'agentpool',
		name: 'AgentPool',
		bin: 'agentpool',
		args: ['serve-acp'],
		versionArgs,
		installHint: pip('agentpool'),
	},
	{ id: 'autodev', name: 'AutoDev', bin: 'autodev', args: [], versionArgs },
	{
		id: 'fast-agent',
		name: 'fast-agent',
		bin: 'fast-agent-acp',
		args: ['--model', 'sonnet', '-x'],
		versionArgs,
		installHint: pip('fast-agent-mcp'),
	},
	{ id: 'mistral', name: 'Mistral Vibe', bin: 'vibe-acp', args: [], versionArgs, installHint: pip('mistral-vibe') },
	{
		id: 'opencode',
		name: 'OpenCode',
		bin: 'opencode',
		args: ['acp'],
		versionArgs,
		installHint: script('https://opencode.ai/install'),
	},
	{ id: 'pi', name: 'Pi', bin: 'pi-acp', args: [], versionArgs, installHint: npm('pi-acp') },
]

export const findCliSpec = (id: string): AgentCliSpec | undefined => CLI_REGISTRY.find((spec) => spec.id === id)
