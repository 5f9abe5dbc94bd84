import * as z from 'zod'

const Text = z.string().default('')
/** Any aspect ratio is valid here, because each model offers its own. */
const ratio = z.string().regex(/^\d+:\d+$/)
/** The model that runs the node. Absent if the node uses the model that the settings name for its task. */
const model = { providerId: z.string().optional(), model: z.string().optional() }

const FlowData = z.looseObject({})

/** The data of built-in types. Types that are missing here keep their data as it is. */
export const NODE_DATA_SCHEMAS = {
	prompt: z.looseObject({
		prompt: Text,
		text: Text,
		mode: z.enum(['menu', 'input', 'ai_gen', 'file', 'display']).optional(),
		fileId: z.string().optional(),
		fileName: z.string().optional(),
		fileSize: z.string().optional(),
		fileType: z.string().optional(),
		uploadedAt: z.string().optional(),
		genModelKey: z.string().optional(),
		model: z.string().optional(),
		fontSize: z.int().min(9).max(48).optional(),
		bgColor: z.string().optional(),
	}),
	image: z.looseObject({
		prompt: Text,
		aspectRatio: ratio.default('9:16'),
		resolution: z.string().default('1K'),
		imageCount: z.int().min(1).max(50).default(1),
		...model,
		seed: z.int().optional(),
		refFileIds: z.array(z.string()).optional(),
	}),
	video: z.looseObject({
		prompt: Text,
		aspectRatio: ratio.default('9:16'),
		durationSec: z.int().min(1).max(60).default(5),
		...model,
		audio: z.boolean().optional(),
	}),
	audio: z.looseObject({
		prompt: Text,
		voice: Text,
		speed: z.string().default('1.0x'),
		pitch: z.int().min(-12).max(12).default(0),
		providerId: z.string().optional(),
	}),
	video_composite: z.object({
		mode: z.enum(['grid', 'concat']).default('grid'),
		ratio: z.enum(['16:9', '9:16', '1:1']).default('9:16'),
		number: z.boolean().default(false),
	}),
	script: z.object({ rawText: Text, scriptId: z.string().nullable().default(null) }),
	asset_library: z.looseObject({
		fileIds: z.array(z.string()).default([]),
		kinds: z.array(z.enum(['image', 'video', 'audio'])).default([]),
	}),
	ngrid_image: z.looseObject({
		prompt: Text,
		aspectRatio: ratio.default('1:1'),
		resolution: z.string().default('2K'),
		...model,
	}),
	model3d: z.looseObject({ prompt: Text, format: z.enum(['glb', 'obj', 'fbx']).default('glb'), ...model }),
	style: z.looseObject({ stylePrompt: Text, upstreamAssetUrl: z.string().nullable().default(null), ...model }),
	gen_music: z.looseObject({ prompt: Text, durationSec: z.int().min(1).max(180).default(30), ...model }),
	process: FlowData,
	decision: FlowData,
	database: FlowData,
	ai: FlowData,
	start: FlowData,
	end: FlowData,
	note: FlowData,
	custom: FlowData,
}
