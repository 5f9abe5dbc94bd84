/** What is left of a collapsed container. */
export const Strip = ({ color, label }: { color: string; label: string }) => (
	<div className="container-strip">
		<span className="node-dot" style={{ backgroundColor: color }} />
		<span className="truncate">{label}</span>
	</div>
)
