import { defaults, model, pictures, price, shapes, type VendorRecord } from '../vendorRecord'

const KLEIN = 'blackforestlabs/flux-3/klein/text-to-image'
const KLEIN_EDIT = 'blackforestlabs/flux-3/klein/edit-image'
const ratios = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3']

/** Each makes 3-D models of words under one address, and of a picture under another. */
const threeD = (words: string, picture: string, name: string) => [
	model(words, name, ['3D'], { offer: shapes('words'), standIns: [picture] }),
	model(picture, `${name} · Image`, ['3D'], { offer: shapes('frame'), standIns: [words] }),
]

export const falRecord: VendorRecord = {
	name: 'fal',
	chineseName: undefined,
	type: 'fal',
	tile: { letters: 'FA', color: '#ec0648' },
	anthropicHost: undefined,
	host: 'https://fal.run',
	keyPage: 'https://fal.ai/dashboard/keys',
	list: undefined,
	signs: { broke: /exhausted balance|user is locked/i },
	defaults: defaults({ Image: KLEIN, '3D': 'fal-ai/hunyuan-3d/v3.1/pro/text-to-3d' }),
	models: [
		model(KLEIN, 'FLUX 3 Klein', ['Image'], {
			offer: pictures({ ratios, resolutions: ['1K', '2K'], counts: [1, 2, 3, 4] }),
			price: price('image', { '1K': 0.009, '2K': 0.014 }),
			standIns: [KLEIN_EDIT],
			successors: ['fal-ai/flux/dev'],
		}),
		model(KLEIN_EDIT, 'FLUX 3 Klein · Edit', ['Image'], {
			offer: pictures({
				takes: ['references'],
				ratios,
				resolutions: ['1K', '2K'],
				counts: [1, 2, 3, 4],
				references: { images: 10, videos: 0, audios: 0 },
			}),
			price: price('image', { '1K': 0.009, '2K': 0.014 }),
			standIns: [KLEIN],
		}),
		model('fal-ai/flux/dev', 'FLUX.1 dev', ['Image'], {
			offer: pictures({ ratios, counts: [1, 2, 3, 4] }),
			price: price('image', 0.025),
			standIns: [KLEIN_EDIT],
			successors: [KLEIN],
		}),
		...threeD('fal-ai/hunyuan-3d/v3.1/pro/text-to-3d', 'fal-ai/hunyuan-3d/v3.1/pro/image-to-3d', 'Hunyuan3D 3.1 Pro'),
		...threeD(
			'fal-ai/hunyuan-3d/v3.1/rapid/text-to-3d',
			'fal-ai/hunyuan-3d/v3.1/rapid/image-to-3d',
			'Hunyuan3D 3.1 Rapid',
		),
		...threeD('fal-ai/hunyuan3d-v3/text-to-3d', 'fal-ai/hunyuan3d-v3/image-to-3d', 'Hunyuan3D 3.0'),
		...threeD('tripo3d/h3.1/text-to-3d', 'tripo3d/h3.1/image-to-3d', 'Tripo H3.1'),
		...threeD('fal-ai/meshy/v6/text-to-3d', 'fal-ai/meshy/v6/image-to-3d', 'Meshy v6'),
		model('fal-ai/hyper3d/rodin/v2.5/text-to-3d/fast', 'Rodin 2.5 Fast', ['3D'], { offer: shapes('words') }),
	],
	retired: [['fal-ai/kling-video', undefined]],
	newest: {},
}
