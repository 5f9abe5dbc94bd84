/*
 * Shows the node's model format on a popover button and lets the user change it. A pick goes into
 * `format` of the node's data, and the new label comes back through the `node` prop, so the
 * component keeps no copy. The lip sync section joins the popover only while a vendor for it is
 * available.
 */
import { FileBox } from 'lucide-react'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../core/locale'
import type { ChoicesProps } from '../kinds/nodeKind'
import { textOf } from '../nodeFields'
import { ChoicePopover, ChoiceSection } from '../overlay/ChoicePopover'
import { LipsyncSection, useCanLipsync } from './LipsyncSection'

const FORMATS = ['glb', 'obj', 'fbx']

/** Lets the user choose the file format of the next model. */
export function FormatChoices({ node, onDone }: ChoicesProps) {
	const { t } = useLocale()
	const canLipsync = useCanLipsync()
	// A node without a stored format shows GLB here, but nothing is written until the user picks.
	const format = textOf(node.data?.format) ?? 'glb'
	return (
		<ChoicePopover icon={<FileBox />} label={format.toUpperCase()} onDone={onDone}>
			<ChoiceSection
				title={t('node.overlay.model3d.section.format')}
				values={FORMATS}
				current={format}
				show={(value) => value.toUpperCase()}
				onPick={(value) => changeNodeData(node.id, { format: value })}
			/>
			{canLipsync && <LipsyncSection node={node} />}
		</ChoicePopover>
	)
}
