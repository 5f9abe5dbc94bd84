import { defaults, model, pictures, price, threeDModels, type VendorRecord } from '../vendorRecord'

/**
 * `falImageOrder` looks for `/klein/` in the id to turn off prompt expansion, so a new id without
 * it would change the orders.
 */
const KLEIN = 'blackforestlabs/flux-3/klein/text-to-image'
const KLEIN_EDIT = 'blackforestlabs/flux-3/klein/edit-image'
/**
 * Each entry must be two numbers around a colon, because `falImageSize` computes with them. At 1K,
 * 16:9 starts as 256 × 144 and fits five times, which gives 1280 × 720.
 */
export const RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3']

/** A family of two models: one makes 3-D models from text, the other one from a picture. */
const threeD = (base: string, name: string, successor: string) => {
	const [words, picture] = [`${base}/text-to-3d`, `${base}/image-to-3d`]
	// The successor is of the same kind: for the base `tripo3d/h3.1`, `text` gives
	// `tripo3d/h3.1/text-to-3d`.
	const next = (way: string) => [`${successor}/${way}-to-3d`]
	return [
		model(words, name, ['3D'], { offer: threeDModels('words'), standIns: [picture], successors: next('text') }),
		model(picture, `${name} · Image`, ['3D'], {
			offer: threeDModels('frame'),
			standIns: [words],
			successors: next('image'),
		}),
	]
}
/**
 * The first four are bases, to which `threeD` adds the endings. `falThreeDOrder` finds the prompt
 * limit and the picture field by words in these ids, such as `hunyuan` or `tripo`. Hunyuan and
 * Tripo name each other as successors, and so do the two Meshy families, so following successors
 * can lead in a circle.
 */
const HUNYUAN = 'fal-ai/hunyuan-3d/v3.1/pro'
const TRIPO = 'tripo3d/h3.1'
const MESHY = 'meshy/v7.1'
const OLDER_MESHY = 'fal-ai/meshy/v6'
/**
 * Rodin's ids are written out in full, because their endings don't fit the pattern of `threeD`.
 */
const RODIN = 'fal-ai/hyper3d/rodin/v2.5/text-to-3d/fast'
const RODIN_IMAGE = 'fal-ai/hyper3d/rodin/v2.5/fast'

export const falRecord: VendorRecord = {
	name: 'fal',
	chineseName: undefined,
	promptLanguage: 'en',
	type: 'fal',
	tile: { letters: 'FA', color: '#ec0648' },
	anthropicHost: undefined,
	host: 'https://fal.run',
	keyPage: 'https://fal.ai/dashboard/keys',
	list: undefined,
	// A 404 with a message counts as gone, because fal's exact message isn't known. One without may mean a wrong host.
	signs: { accountEmpty: /exhausted balance|user is locked/i, gone: /^404 .*\w/ },
	defaults: defaults({ Image: KLEIN, '3D': `${HUNYUAN}/text-to-3d` }),
	models: [
		model(KLEIN, 'FLUX 3 Klein', ['Image'], {
			offer: pictures({ ratios: RATIOS, resolutions: ['1K', '2K'], counts: [1, 2, 3, 4] }),
			price: price('image', { '1K': 0.009, '2K': 0.014 }),
			standIns: [KLEIN_EDIT],
			successors: ['fal-ai/flux/dev'],
		}),
		model(KLEIN_EDIT, 'FLUX 3 Klein · Edit', ['Image'], {
			offer: pictures({
				takes: ['references'],
				ratios: RATIOS,
				resolutions: ['1K', '2K'],
				counts: [1, 2, 3, 4],
				references: { images: 10, videos: 0, audios: 0 },
			}),
			price: price('image', { '1K': 0.009, '2K': 0.014 }),
			standIns: [KLEIN],
		}),
		model('fal-ai/flux/dev', 'FLUX.1 dev', ['Image'], {
			offer: pictures({ ratios: RATIOS, counts: [1, 2, 3, 4] }),
			price: price('image', 0.025),
			standIns: [KLEIN_EDIT],
			successors: [KLEIN],
		}),
		...threeD(HUNYUAN, 'Hunyuan3D 3.1 Pro', TRIPO),
		...threeD('fal-ai/hunyuan-3d/v3.1/rapid', 'Hunyuan3D 3.1 Rapid', HUNYUAN),
		...threeD('fal-ai/hunyuan3d-v3', 'Hunyuan3D 3.0', HUNYUAN),
		...threeD(TRIPO, 'Tripo H3.1', HUNYUAN),
		...threeD(MESHY, 'Meshy v7.1', OLDER_MESHY),
		...threeD(OLDER_MESHY, 'Meshy v6', MESHY),
		model(RODIN, 'Rodin 2.5 Fast', ['3D'], { offer: threeDModels('words'), standIns: [RODIN_IMAGE] }),
		model(RODIN_IMAGE, 'Rodin 2.5 Fast · Image', ['3D'], { offer: threeDModels('frame'), standIns: [RODIN] }),
	],
	retired: [['fal-ai/kling-video', undefined]],
	newest: {},
}
