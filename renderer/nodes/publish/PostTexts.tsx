/*
 * Edits the title and the description of a post, each with a counter against its limit. Both
 * fields share one component, which reads and writes the node's data under the name of the field.
 * The title is held to one line, although it too sits in a text area and can wrap.
 */
import { type CanvasNode, cn } from '#shared'
import { useLocale } from '../../core/locale'
import { fieldClass } from '../../ui/Input'
import { textOf, withData } from '../nodeFields'
import { NodeTextArea } from '../text/NodeTextArea'
import { Section } from './Section'

const TITLE_MAX = 100
const DESCRIPTION_MAX = 500

/** What the post says. */
export function PostTexts({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	return (
		<>
			<Section title={t('node.publish.title')}>
				<PostText
					node={node}
					field="title"
					max={TITLE_MAX}
					label={t('node.publish.title')}
					placeholder={t('node.publish.titlePh')}
				/>
			</Section>
			<Section title={t('node.publish.desc')}>
				<PostText
					node={node}
					field="content"
					max={DESCRIPTION_MAX}
					label={t('node.publish.desc')}
					placeholder={t('node.publish.descPh')}
				/>
			</Section>
		</>
	)
}

interface PostTextProps {
	node: CanvasNode
	field: 'title' | 'content'
	max: number
	label: string
	placeholder: string
}

function PostText({ node, field, max, label, placeholder }: PostTextProps) {
	// A title can't keep line breaks, even pasted ones: each turns into one space together with
	// the blanks around it, so "Sea", a break and "  view" become "Sea view".
	const isLine = field === 'title'
	const read = ({ data }: CanvasNode) => textOf(data?.[field]) ?? ''
	const { length } = read(node)
	return (
		<div className={cn(fieldClass, 'flex items-end gap-2 px-2.5 py-1.5')}>
			<NodeTextArea
				node={node}
				rows={isLine ? 1 : 3}
				maxLength={max}
				aria-label={label}
				placeholder={placeholder}
				read={read}
				write={(latest, text) => withData(latest, { [field]: isLine ? text.replace(/(?<!\s)\s*\n\s*/g, ' ') : text })}
				onKeyDown={(event) => {
					// Enter would only add a break. While an input method is composing, though,
					// Enter confirms the characters and must go through.
					if (isLine && event.key === 'Enter' && !event.nativeEvent.isComposing) event.preventDefault()
				}}
				className="field-sizing-content max-h-40 min-w-0 flex-1 resize-none bg-transparent outline-none"
			/>
			<span className={cn('text-xs tabular-nums', length < max ? 'text-muted-foreground' : 'text-warning-ink')}>
				{length}/{max}
			</span>
		</div>
	)
}
