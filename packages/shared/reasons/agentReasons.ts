/** Why an agent can't be used, and what the app itself writes in its chat. */
export const agentReasons = {
	cliNotFound: '{bin} not found. Install: {hint}',
	cliNotOnPath: '{bin} not found (searched PATH)',
	unknownCli: 'Unknown CLI: {cli}',
	noDefaultCli: 'No default CLI configured, cannot start session',
	noCliForNewSession: 'No default CLI configured, cannot create session',
	claudeBilling:
		'Starting 2026-06-15, calls via ACP / Agent SDK / `claude -p` consume a separate Agent SDK quota pool, billed separately from Claude subscriptions.',
	geminiEnded:
		'Google discontinued Gemini CLI service for Pro/Ultra and free personal tiers on 2026-06-18, officially guiding migration to Antigravity CLI.',
	tooManyAgents: 'Maximum {count} agent sessions can run concurrently, please end one first',

	workspaceMissing: 'Workspace directory does not exist: {folder}',
	workspaceNoFolder: 'Workspace directory must be a folder: {folder}',
	workspaceGone: 'Workspace directory does not exist or is not a folder: {folder} (please reselect in settings)',

	agentNotStarted: '{name} failed to start: {cause}',
	agentNotSignedIn: '{name} is not signed in. Run "{command}" once in a terminal, sign in there, and try again.',
	agentWithoutSession: 'agent did not return a sessionId',
	agentExited: 'agent process exited (code {code})',
	agentKilled: 'agent process exited (signal {signal})',
	agentProcessFailed: 'agent process failed: {cause}',
	agentError: 'agent returned an RPC error',
	agentDisconnected: 'agent connection is closed',
	agentDisposed: 'session disposed',
	agentTimedOut: '{step} timed out ({count}ms)',
	agentSilent: 'Agent has been silent for {minutes} minutes, session terminated',
	agentForgot: 'The agent no longer remembers this conversation. It begins anew.',
	agentWithoutTools:
		"The agent hasn't connected to the canvas tools, so it can talk but change nothing here. Some agents leave out tools in folders that they don't trust: start it there once in a terminal and say that you do.",
	agentAsks: 'Agent requesting permission',
	orderIt: 'Have it made',
	asksToTrim: 'Cut a part out of a clip, as a new clip?',
	asksToCrop: 'Crop the picture of a clip, as a new clip?',
	asksToJoin: 'Join clips into a new one?',
	asksToSubtitle: 'Burn subtitles into a copy of a clip?',
	asksToMix: 'Mix another sound into a copy of a clip?',
	asksToSplit: 'Take the sound out of a clip, as a new file?',
	agentBusy: 'Agent is processing the previous request, please wait',
	agentGone: 'Session does not exist or has ended',
	sessionEntryGone: 'Session {id} not found',
	newSession: 'New session {date}',

	planGone: 'This proposal has expired or already been processed',
	chainStarted: 'Upstream completed, generation for "{label}" started automatically',
	chainCancelled: '"{label}" chained generation cancelled: {cause}',
	chainUpstreamFailed: 'Chain "{label}" waiting upstream task {job} failed: {cause}',
	chainUpstreamEmpty: 'Chain "{label}" upstream task {job} completed but has no available asset',
	chainSourceDeleted: 'Not generated: "{label}" was to be made from a node that was deleted',
	generatingImage: 'Generating image for "{label}"',
	generatingVideo: 'Generating video for "{label}"',
	generatingAudio: 'Generating audio for "{label}"',
	generatingMusic: 'Generating music for "{label}"',
	writingTexts: 'For "{label}", and for other nodes until its turn ends',
	generatingText: 'Generating text for node',
	willGenerate: '"{label}" will auto-generate after upstream completes',
	tooManySteps: 'this turn called more tools than its budget allows; stopping',
	tooManyCorrections: 'too many failed corrections; stopping so nothing is spent on guesses',
	tooLongTurn: 'this turn ran longer than its time budget; stopping',
	wakesOff: 'Auto-run is off, this wake discarded',
	wakeNotSent: 'Wake send failed: {cause}',
	tooManyWakes: 'Auto-run depth limit reached ({count}), please take over manually',

	messageTooLong:
		'A message can have {limit} characters, and this one has {count}. A long text can be attached as a file.',
	// Shown if the user has asked for something on the canvas, but the agent has only answered with text.
	nothingProposed:
		'Hint: you asked the agent to create canvas content, but this turn it neither called vellora:propose_canvas_ops nor added any nodes to the canvas.',
	perhapsMadeUpReply:
		'The agent\'s last reply started with "{snippet}…" — check whether it is "fabricating" completion (writing scripts / placeholder images does not update the canvas).',
	perhapsMadeUp:
		'The agent may be "fabricating" completion — claimed resource files and generation scripts will not show generated images on the canvas.',
	proposeAgain:
		'If unresolved, retry directly in the panel, or enable "Auto-approve" so additions, connections and generation tasks land automatically.',
} as const
