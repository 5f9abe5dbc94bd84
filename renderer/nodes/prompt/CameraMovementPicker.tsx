/*
 * Offers the values of one enum option of one skill as a menu. It keeps no choice of its own: the
 * current movement is read from `value`, and a pick goes out through `onChange` as new node
 * skills. The list of movements comes from the skill's own field, so the labels below only help
 * with naming.
 */
import { Clapperboard } from 'lucide-react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, Menu, MenuItem } from '../../ui'
import type { NodeSkills } from '../nodeFields'
import { withSkillOption } from './SkillPicker'
import { useSkills } from './useSkills'
import { useSkillTexts } from './useSkillTexts'

const SKILL = 'video-prompt'
const OPTION = 'movement'

/**
 * English names by option value, used where no translation exists. A value that is missing here is
 * shown as it is.
 */
export const CAMERA_MOVEMENT_LABELS = new Map([
	['push-in', 'Push-in'],
	['pull-back', 'Pull-back'],
	['lateral', 'Lateral'],
	['orbit', 'Orbit'],
	['pan', 'Pan'],
	['tilt', 'Tilt'],
	['pedestal', 'Pedestal'],
	['crane-up', 'Crane-up'],
	['reveal', 'Reveal'],
	['rack-focus', 'Rack-focus'],
])

interface CameraMovementPickerProps {
	value: NodeSkills
	onChange(value: NodeSkills): void
	onDone(): void
}

/** A shortcut to the camera movement, which is one of the options of a skill. */
export function CameraMovementPicker({ value, onChange, onDone }: CameraMovementPickerProps) {
	const { t } = useLocale()
	const { optionTexts } = useSkillTexts()
	const field = useSkills().find((skill) => skill.id === SKILL)?.optionsFields[OPTION]
	// Nothing is drawn while the skill is not in the list, or if its option is not an enum.
	if (field?.kind !== 'enum') return null
	const { description, nameOf } = optionTexts(SKILL, OPTION, field)
	const labelOf = (movement: string) => {
		const name = nameOf(movement)
		// A name equal to the value counts as untranslated: "push-in" then becomes "Push-in".
		return name === movement ? (CAMERA_MOVEMENT_LABELS.get(movement) ?? movement) : name
	}

	const current = value.skillOptions[SKILL]?.[OPTION]
	const pick = (movement: string) => {
		// Picking a movement also switches the skill on, without listing it twice.
		const skills = value.skills.includes(SKILL) ? value.skills : [...value.skills, SKILL]
		onChange({ ...withSkillOption(value, SKILL, OPTION, movement), skills })
	}
	return (
		<Menu
			side="top"
			onCloseAutoFocus={(event) => {
				// Keeps the menu from putting the focus on its trigger, so `onDone` decides where
				// it goes.
				event.preventDefault()
				onDone()
			}}
			trigger={
				<Button
					data-tooltip={description || t('cameraMovement.tooltip')}
					className={cn(
						'rounded-full border-transparent bg-secondary',
						current !== undefined && 'bg-primary/15 text-primary-ink',
					)}
				>
					<Clapperboard />
					{t('cameraMovement.label')}
					{current ? ` · ${labelOf(String(current))}` : ''}
				</Button>
			}
		>
			<MenuItem checked={!current} onSelect={() => onChange(withSkillOption(value, SKILL, OPTION, undefined))}>
				{t('cameraMovement.none')}
			</MenuItem>
			{field.values.map((movement) => (
				<MenuItem
					key={movement}
					checked={movement === current}
					// A translated name is shown with the English term.
					shortcut={nameOf(movement) === movement ? undefined : movement}
					onSelect={() => pick(movement)}
				>
					{labelOf(movement)}
				</MenuItem>
			))}
		</Menu>
	)
}
