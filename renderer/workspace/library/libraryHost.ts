import { createContext } from 'react'
import type { StylePreset } from '#shared'
import { applyStylePreset } from '../../canvas/workspace/actions/applyStyle'
import type { CloudAssetRef } from '../cloud/cloudAsset'
import { insertCloudAsset } from '../cloud/insertCloudAsset'

interface LibraryHostActions {
	applyStyle(style: StylePreset): void
	insertAsset(asset: CloudAssetRef): void
}

/** Puts what the user picks on the canvas. `LibraryWindow` provides other functions, because it has no canvas. */
export const LibraryHost = createContext<LibraryHostActions>({
	applyStyle: (style) => applyStylePreset(style),
	insertAsset: insertCloudAsset,
})
