/*
 * Shows short messages over the canvas, driven entirely by the view store. A started connection, a
 * refusal and the picking of a reference are checked separately, so several banners can be visible
 * at once. Nothing here changes the state: a banner goes away when its field in the store is
 * cleared.
 */
import { CircleSlash } from 'lucide-react'
import type { ReactNode } from 'react'
import { nodeDisplayName } from '#shared'
import { useLocale } from '../../core/locale'
import { typeDisplayName } from '../registry/typeNames'
import { useNode, useView } from '../store'

/** What the canvas says at its top while something is being connected. */
export function Banners() {
	const { t } = useLocale()
	// Only the id is selected, so other changes to the connection in progress don't draw the
	// banners again.
	const connectingId = useView((view) => view.connecting?.nodeId)
	const refusal = useView((view) => view.refusal)
	const isPicking = useView((view) => view.refTargetId !== undefined)
	// The status element stays mounted even when it is empty, because screen readers announce
	// changes reliably only in a live region that already exists.
	return (
		<div className="canvas-banners" role="status">
			{connectingId && <ConnectionBanner sourceId={connectingId} />}
			{refusal && (
				<Banner>
					<CircleSlash className="text-destructive-ink" />
					<span className="text-destructive-ink">{refusal}</span>
				</Banner>
			)}
			{isPicking && (
				<Banner>
					{t('canvas.refHint.title')}
					<span className="text-muted-foreground">
						{t('canvas.refHint.find')} {t('canvas.refHint.cancel')}
					</span>
				</Banner>
			)}
		</div>
	)
}

function ConnectionBanner({ sourceId }: { sourceId: string }) {
	const { t } = useLocale()
	const source = useNode(sourceId)
	// The node can be missing, for example if it was deleted while the connection was being drawn.
	// Its name and type couldn't be read then.
	if (!source) return null
	// The pulsing dot marks the source. The three dots after the divider are a key to the colours,
	// each explained by the text that follows it.
	return (
		<Banner>
			<Dot className="animate-pulse bg-primary" />
			{t('canvas.connectionBanner.from', { label: nodeDisplayName(source), type: typeDisplayName(source.type) })}
			<span className="h-4 w-px bg-border" />
			<Dot className="bg-success" />
			<span className="text-muted-foreground">{t('canvas.connectionBanner.canConnect')}</span>
			<Dot className="bg-muted-foreground" />
			<span className="text-muted-foreground">{t('canvas.connectionBanner.line')}</span>
			<Dot className="bg-destructive" />
			<span className="text-muted-foreground">{t('canvas.connectionBanner.restricted')}</span>
		</Banner>
	)
}

const Banner = ({ children }: { children: ReactNode }) => (
	<div className="surface-floating flex animate-appear items-center gap-2 rounded-xl px-3.5 py-2">{children}</div>
)

/**
 * The colour comes from the caller. `shrink-0` keeps the dot round when the text needs the room.
 */
const Dot = ({ className }: { className: string }) => <span className={`size-2 shrink-0 rounded-full ${className}`} />
