/*
 * Fills the file grid with made-up pictures, so that a folder of any size can be shown without a
 * bucket. The callbacks do nothing.
 */
import type { BucketFile } from '#shared'
import { LocaleProvider } from '../core/locale'
import { CloudFileGrid } from '../workspace/cloud/CloudFileGrid'

/**
 * So many different addresses exist. Picture 301 has the same one as picture 1, but a key of its
 * own.
 */
const PICTURES = 300
/**
 * Shared, so that `selected` stays the same object across renders.
 */
const NONE: ReadonlySet<string> = new Set()
const nothing = () => {}

const fileAt = (index: number): BucketFile => {
	const name = `picture ${index}.jpg`
	const url = `/media/${index % PICTURES}.jpg`
	const kind = { mime: 'image/jpeg', category: 'image' } as const
	return { key: name, name, size: 20_000 + index, lastModified: '', etag: name, ...kind, url, thumbUrl: url }
}

/** A folder of the user's bucket with `count` pictures. */
export function Folder({ count }: { count: number }) {
	return (
		<LocaleProvider>
			<div className="h-screen">
				<CloudFileGrid
					folders={[]}
					files={Array.from({ length: count }, (_, index) => fileAt(index))}
					selected={NONE}
					onOpenFolder={nothing}
					onDeleteFolder={nothing}
					onToggleSelect={nothing}
					onPreview={nothing}
					onInsert={nothing}
				/>
			</div>
		</LocaleProvider>
	)
}
