import { createContext } from 'react'
import type { StylePreset } from '#shared'
import { applyStylePreset } from '../../canvas/workspace/actions/applyStyle'
import type { CloudAssetRef } from '../cloud/cloudAsset'
import { insertCloudAsset } from '../cloud/insertCloudAsset'

interface LibraryHostActions {
	applyStyle(style: StylePreset): void
	insertAsset(asset: CloudAssetRef): void
}

/** Where what people pick goes: to the canvas below, unless the library has a window of its own. */
export const LibraryHost = createContext<LibraryHostActions>({
	applyStyle: (style) => applyStylePreset(style),
	insertAsset: insertCloudAsset,
})
