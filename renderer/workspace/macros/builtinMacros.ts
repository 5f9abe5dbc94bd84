import type { MacroTemplate } from '../../canvas/macros/macroTemplate'

type MacroNode = MacroTemplate['nodes'][number]
type MacroEdge = MacroTemplate['edges'][number]

const DAY_MS = 86_400_000

const node = (
	tempId: string,
	[type, label, description]: [type: string, label: string, description: string],
	[relX, relY, width, height]: [x: number, y: number, width: number, height: number],
	[color, icon]: [color: string, icon: string],
	data: MacroNode['data'],
): MacroNode => ({ tempId, type, label, description, relX, relY, width, height, color, icon, data })

const edge = (
	sourceTempId: string,
	targetTempId: string,
	label: string,
	color: string,
	animated: boolean,
): MacroEdge => ({ sourceTempId, targetTempId, label, color, animated, style: 'curved' })

// None has the model that its name tells: whoever serves its task may have others.
const TEMPLATES: (Omit<MacroTemplate, 'builtIn' | 'createdAt'> & { ageDays: number })[] = [
	{
		id: 'macro-short-video',
		name: 'AI Short Video Generation Full Pipeline Macro (Video Pipeline)',
		category: 'AI Short Video',
		author: 'DI Duvedi Official',
		tags: ['short video', 'FLUX.1', 'Luma', 'TTS', 'full pipeline'],
		description:
			'One-click full-pipeline workflow macro covering storyboard script extraction, FLUX image rendering, Luma motion-video generation, and dual-track audio mixing.',
		ageDays: 5,
		nodes: [
			node(
				'm1-script',
				[
					'script',
					'Script & Prompt Storyboard Extraction',
					'Extract core scene: cyberpunk city sunset lighting + high-tech control room',
				],
				[0, 100, 240, 110],
				['#0284c7', 'Scroll'],
				{
					prompt:
						'Wide-angle shot, cinematic quality, cyberpunk city sunset lighting, Unreal Engine 5 rendering, 8k extreme detail',
					episode: 'EP 01',
					scene: 'Control Room Hall',
				},
			),
			node(
				'm1-image',
				['image', 'FLUX.1-schnell Keyframe', 'Model: FLUX.1-schnell | 16:9 4K high-resolution reference frame'],
				[290, 10, 300, 170],
				['#a855f7', 'Sparkles'],
				{ aspectRatio: '9:16', resolution: '3840x2160' },
			),
			node(
				'm1-audio',
				['audio', 'Yunxi Voice TTS Narration Track', 'Voice: Yunxi (warm male) | Speed 1.0x'],
				[290, 220, 270, 125],
				['#10b981', 'Volume2'],
				{ voice: 'zh-CN-YunxiNeural', speed: '1.0x', audioDuration: 15 },
			),
			node(
				'm1-video',
				['video', 'Luma Dream Machine Motion Generation', 'Motion strength: 85% | Camera push-in'],
				[630, 10, 310, 170],
				['#ec4899', 'Play'],
				{ motionStrength: '85%', cameraMovement: 'Push In', fps: 60 },
			),
			node(
				'm1-composite',
				[
					'video_composite',
					'4K Cinematic Storyboard Composite Track',
					'Composite 1 video track + 1 audio track | auto smart alignment',
				],
				[980, 90, 320, 280],
				['#6366f1', 'Layers'],
				{ tracks: 2, renderStatus: 'Ready' },
			),
		],
		edges: [
			edge('m1-script', 'm1-image', 'Inject Prompt', '#0284c7', true),
			edge('m1-script', 'm1-audio', 'Dialogue Text', '#0284c7', false),
			edge('m1-image', 'm1-video', 'Reference Keyframe', '#a855f7', true),
			edge('m1-video', 'm1-composite', 'Video Track', '#ec4899', true),
			edge('m1-audio', 'm1-composite', 'Audio Track', '#10b981', true),
		],
	},
	{
		id: 'macro-cyberpunk-worldbuilding',
		name: 'Cyberpunk Concept Art Design Macro (Worldbuilding)',
		category: 'Storytelling',
		author: 'Concept Master',
		tags: ['concept design', 'cyberpunk', 'asset archiving', 'director mode'],
		description:
			'Director-perspective scene-description definition, derives high-altitude city and control-room multi-node concept art, and auto-archives to the LUT asset library.',
		ageDays: 3,
		nodes: [
			node(
				'm2-skyline',
				['image', 'High-Altitude Skyline Render', 'FLUX.1 | 16:9 4K panorama'],
				[300, 0, 280, 150],
				['#a855f7', 'Sparkles'],
				{ aspectRatio: '9:16' },
			),
			node(
				'm2-character',
				['image', 'Hacker Protagonist Character Concept', 'FLUX.1 | 3:4 portrait close-up'],
				[300, 180, 280, 150],
				['#06b6d4', 'Sparkles'],
				{ aspectRatio: '3:4' },
			),
			node(
				'm2-assets',
				['asset_library', 'Neon LUT & Style Asset Library', '18 archived 4K visual resources'],
				[630, 90, 250, 120],
				['#ec4899', 'Box'],
				{ fileIds: [], kinds: [] },
			),
		],
		edges: [
			edge('m2-skyline', 'm2-assets', 'Save to Asset Library', '#a855f7', false),
			edge('m2-character', 'm2-assets', 'Save to Asset Library', '#06b6d4', false),
		],
	},
	{
		id: 'macro-audiobook-engine',
		name: 'Multi-Voice Audiobook Narration Macro (Multi-Voice Podcast)',
		category: 'Audio & Voice',
		author: 'Vudov Evedi Rud.',
		tags: ['audiobook', 'multi-voice TTS', 'audio mixing', 'podcast generation'],
		description:
			'Auto-parse novel script dialogue, intelligently split to male (Yunxi) and female (Xiaoxiao) voices, and auto-layer an emotional background music track.',
		ageDays: 2,
		nodes: [
			node(
				'm3-script',
				['script', 'Novel Chapter Script Segmentation', 'Extract [narration] and [male/female lead dialogue]'],
				[0, 80, 240, 110],
				['#0284c7', 'Scroll'],
				{ chapter: 'Chapter 12 - The Crossroads of Fate' },
			),
			node(
				'm3-male',
				['audio', 'Male Lead / Narration Voice (Yunxi Warm)', 'Azure Neural TTS | 1.0x'],
				[280, 0, 250, 120],
				['#10b981', 'Volume2'],
				{ voice: 'zh-CN-YunxiNeural', speed: '1.0x' },
			),
			node(
				'm3-female',
				['audio', 'Female Lead Dialogue Voice (Xiaoxiao Soft)', 'Azure Neural TTS | 1.05x'],
				[280, 160, 250, 120],
				['#f43f5e', 'Volume2'],
				{ voice: 'zh-CN-XiaoxiaoNeural', speed: '1.05x' },
			),
			node(
				'm3-bgm',
				['audio', 'Suspense / Emotional BGM Mix Track', 'Volume: -14dB fade in/out'],
				[580, 80, 240, 110],
				['#8b5cf6', 'Music'],
				{ volume: '-14dB', style: 'Cinematic Ambient' },
			),
		],
		edges: [
			edge('m3-script', 'm3-male', 'Narration Text', '#0284c7', true),
			edge('m3-script', 'm3-female', 'Female Lead Dialogue', '#0284c7', true),
			edge('m3-male', 'm3-bgm', 'Primary Track', '#10b981', false),
			edge('m3-female', 'm3-bgm', 'Secondary Track', '#f43f5e', false),
		],
	},
	{
		id: 'macro-agent-workflow',
		name: 'Intelligent Agent Decision & RAG Reasoning Macro (Agent Pipeline)',
		category: 'Agent Workflows',
		author: 'Gemini Agent Studio',
		tags: ['Agent', 'Gemini Pro', 'RAG', 'vector database'],
		description:
			'Structured agent pipeline: intent safety verification → Gemini Pro reasoning → vector database RAG retrieval → JSON formatted output.',
		ageDays: 1,
		nodes: [
			node(
				'm4-input',
				['prompt', 'User Intent Classification & Guardrails', 'Intent decision and safety filtering rules'],
				[0, 80, 240, 110],
				['#6366f1', 'Bot'],
				{ prompt: 'Verify input safety, route to technical knowledge domain' },
			),
			node(
				'm4-ai',
				['ai', 'Gemini Pro Deep Reasoning', 'Temperature: 0.2 | System Context'],
				[290, 0, 250, 120],
				['#a855f7', 'Sparkles'],
				{ temperature: 0.2 },
			),
			node(
				'm4-rag',
				['database', 'Vector Knowledge Base RAG Retrieval', 'PGVector / Cloud SQL 512d'],
				[290, 160, 250, 120],
				['#10b981', 'Database'],
				{ vectorDimensions: 512, similarityThreshold: 0.82 },
			),
			node(
				'm4-output',
				['note', 'Structured JSON Response', 'Schema Verified Output'],
				[590, 80, 240, 110],
				['#3b82f6', 'FileText'],
				{ outputFormat: 'JSON', schema: 'agent_response_v1' },
			),
		],
		edges: [
			edge('m4-input', 'm4-ai', 'System Prompt', '#6366f1', true),
			edge('m4-input', 'm4-rag', 'Embedding Query', '#6366f1', true),
			edge('m4-ai', 'm4-output', 'Reasoning Result', '#a855f7', false),
			edge('m4-rag', 'm4-output', 'Context Correlation', '#10b981', false),
		],
	},
]

/** The templates that ship with the app. */
export const BUILTIN_MACROS: readonly MacroTemplate[] = TEMPLATES.map(({ ageDays, ...template }) => ({
	...template,
	builtIn: true,
	createdAt: Date.now() - ageDays * DAY_MS,
}))
