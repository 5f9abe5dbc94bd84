/*
 * Draws a node from the name of a body type and, optionally, a path into the node's data. The
 * path's value takes precedence over the usual fields, and the result goes to one of a few
 * drawings. While the node is running, only `RunLine` is shown; otherwise the drawing follows it,
 * or the node's name and description if the type has no drawing here.
 */
import type { ReactNode } from 'react'
import { nodeDisplayName } from '#shared'
import { getNodeUi } from '../../canvas/registry/nodeRegistry'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { useLocale } from '../../core/locale'
import { StoredPicture } from '../bodies/StoredPicture'
import { isRunning } from '../generation/runs'
import { textOf, textsOf } from '../nodeFields'
import { RunLine } from './RunLine'

/** Follows a path such as `result.title` through the node's data. */
const readDataPath = (data: unknown, path: string): unknown =>
	path.split('.').reduce((value: unknown, step) => {
		// Only own keys of plain records are followed, so `items.0` doesn't reach into an array,
		// and `constructor` finds nothing inherited. Once a step fails, the remaining ones get
		// `undefined` and pass it on, so a path that is too long doesn't throw.
		const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value)
		return isRecord && Object.hasOwn(value, step) ? (value as Record<string, unknown>)[step] : undefined
	}, data)

const FILE_PX = 64

/** The body of a node whose type only names how it is drawn, such as `text` or `file`. */
export function GenericNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	// Without a body definition the type is `empty`, which has no entry in `drawings` and
	// therefore leads to `PlainFace`.
	const { type = 'empty', source } = getNodeUi(node.type)?.body ?? {}
	const { data = {} } = node
	const sourced = source ? readDataPath(data, source) : undefined
	const image = textOf(sourced ?? data.imageUrl)
	// An array in `assetUrls` decides alone, even an empty one. The single image counts only if
	// there is no such array.
	const list = Array.isArray(data.assetUrls) ? textsOf(data.assetUrls) : image ? [image] : []
	const pictures = (mostColumns: number, none: string) => {
		// Few pictures get wider columns: two of them with `mostColumns` 3 make 2 columns, so a
		// node 300 wide gives each 150. An empty list makes 0 columns, but then the placeholder is
		// drawn and nothing is divided by it.
		const columns = Math.min(mostColumns, list.length)
		return list.length > 0 ? (
			<div className="grid gap-1.5" style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
				{list.map((url) => (
					<div key={url} className="aspect-square overflow-hidden rounded-md">
						<StoredPicture url={url} width={node.width / columns} height={node.width / columns} alt="" />
					</div>
				))}
			</div>
		) : (
			<Placeholder>{none}</Placeholder>
		)
	}
	const text = textOf(sourced ?? data.text ?? data.prompt)
	// These are functions so that only the drawing of the node's type is built.
	const drawings: Record<string, () => ReactNode> = {
		text: () =>
			text ? (
				<p className="whitespace-pre-wrap break-words">{text}</p>
			) : (
				<Placeholder>{t('plugin.body.noContent')}</Placeholder>
			),
		'asset-preview': () => pictures(3, t('plugin.body.noAssets')),
		result: () => pictures(2, t('plugin.body.noResults')),
		file: () =>
			image ? (
				<div className="grid gap-1.5">
					<div className="size-16 overflow-hidden rounded-md">
						<StoredPicture url={image} width={FILE_PX} height={FILE_PX} alt="" />
					</div>
					<span className="truncate text-muted-foreground text-xs">{image}</span>
				</div>
			) : (
				<Placeholder>{t('plugin.body.noFile')}</Placeholder>
			),
	}
	// The type's name comes from a definition, so a name such as `toString` must not find a method
	// that the object inherits.
	const draw = Object.hasOwn(drawings, type) ? drawings[type] : undefined
	return (
		<div className="grid h-full content-start gap-2 overflow-y-auto">
			<RunLine node={node} />
			{!isRunning(node) && (draw?.() ?? <PlainFace node={node} />)}
		</div>
	)
}

const Placeholder = ({ children }: { children: string }) => (
	<p className="py-4 text-center text-muted-foreground text-xs">{children}</p>
)

const PlainFace = ({ node }: Pick<NodeBodyProps, 'node'>) => (
	<div>
		<div className="truncate font-semibold">{nodeDisplayName(node)}</div>
		{node.description && <div className="truncate text-muted-foreground text-xs">{node.description}</div>}
	</div>
)
