/*
 * Runs a plugin vendor's modalities through `contributedModels` and `modelsFor` together.
 */
import { expect, test } from 'vitest'
import { modelsFor } from '../generation/providers'
import { contributedModels } from './contributedModels'

test('a vendor of a plugin can be asked for all that it makes, also when it writes texts', () => {
	// "smell" maps to no capability and is dropped, which leaves Text and Image.
	const models = contributedModels({ type: 'atelier', modalities: ['text', 'image', 'smell'] })
	expect(modelsFor({ models }, 'text', 'Text')).toHaveLength(1)
	// Without `isWholeVendor`, having Text would rule out Image.
	expect(modelsFor({ models }, 'text-to-image', 'Image')).toHaveLength(1)
	expect(modelsFor({ models }, 'text-to-video', 'Video')).toHaveLength(0)
})
