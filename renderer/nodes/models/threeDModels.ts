/**
 * Holds the 3-D models as pairs of id and name, split by whether they start from a text or a
 * picture. `builtInModels.ts` joins both lists under one provider, so an id must not occur twice
 * across them.
 */
type NamedModel = readonly [id: string, name: string]

export const TEXT_TO_3D_MODELS: NamedModel[] = [
	['fal-ai/hunyuan3d-v3/text-to-3d', 'Hunyuan3D 3.0'],
	['fal-ai/hunyuan-3d/v3.1/pro/text-to-3d', 'Hunyuan3D 3.1 Pro'],
	['fal-ai/hunyuan-3d/v3.1/rapid/text-to-3d', 'Hunyuan3D 3.1 Rapid'],
	['tripo3d/h3.1/text-to-3d', 'Tripo H3.1'],
	['fal-ai/meshy/v6/text-to-3d', 'Meshy v6'],
	['fal-ai/hyper3d/rodin/v2.5/text-to-3d/fast', 'Rodin 2.5 Fast'],
]

export const IMAGE_TO_3D_MODELS: NamedModel[] = [
	['fal-ai/hunyuan3d-v3/image-to-3d', 'Hunyuan3D 3.0 · Image'],
	['fal-ai/hunyuan-3d/v3.1/pro/image-to-3d', 'Hunyuan3D 3.1 Pro · Image'],
	['fal-ai/hunyuan-3d/v3.1/rapid/image-to-3d', 'Hunyuan3D 3.1 Rapid · Image'],
	['tripo3d/h3.1/image-to-3d', 'Tripo H3.1 · Image'],
	['fal-ai/meshy/v6/image-to-3d', 'Meshy v6 · Image'],
]
