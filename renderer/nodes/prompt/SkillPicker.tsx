/*
 * Shows a button with a popover in which skills of one modality are ticked and their options are
 * set. Ticks and options both live in the node's `value`, which is replaced as a whole through
 * `onChange` and isn't changed in place. The popover itself remembers just which skill's options
 * are unfolded. An option's change travels from its input through `withSkillOption`, which builds
 * the next value, up to the owner of the node.
 */
import { WandSparkles } from 'lucide-react'
import { useState } from 'react'
import type { ListedSkill } from '#skills'
import { useLocale } from '../../core/locale'
import { Button, Checkbox, LinkButton, Popover, PopoverContent, PopoverTrigger } from '../../ui'
import type { NodeSkills } from '../nodeFields'
import { SkillOptionInput } from './SkillOptionInput'
import { useSkills } from './useSkills'
import { useSkillTexts } from './useSkillTexts'

export interface SkillPickerProps {
	modality: string
	/** The length of the next result in seconds, which skills plan for by default. */
	durationSec?: number
	value: NodeSkills
	onChange(value: NodeSkills): void
}

/**
 * Lets the user choose the skills that rewrite a node's prompt before it is sent. The skills run in the order in which
 * they were chosen.
 */
export function SkillPicker({ modality, durationSec, value, onChange }: SkillPickerProps) {
	const { t } = useLocale()
	const { skillTexts } = useSkillTexts()
	// One id for the whole list, so unfolding one skill's options folds those of another.
	const [openedId, setOpenedId] = useState<string>()
	const offered = useSkills().filter((skill) => skill.modality === modality)
	// This return has to stay below the hooks, since React needs the same hooks in the same order
	// on each render.
	if (offered.length === 0) return null

	const { skills } = value
	// The node may also have skills that aren't offered here. They aren't counted.
	const count = offered.filter(({ id }) => skills.includes(id)).length
	// A ticked skill goes to the end of the list and so runs last: with ['a', 'b'], unticking 'a'
	// and ticking it again gives ['b', 'a']. The spread keeps `skillOptions`, so the options of an
	// unticked skill are there again when it is ticked later.
	const toggle = (id: string) =>
		onChange({ ...value, skills: skills.includes(id) ? skills.filter((other) => other !== id) : [...skills, id] })
	return (
		<Popover>
			<PopoverTrigger>
				<Button look="quiet" data-tooltip={t('skillPicker.tooltip')}>
					<WandSparkles />
					{count > 0 ? t('skillPicker.label.withCount', { count }) : t('skillPicker.label')}
				</Button>
			</PopoverTrigger>
			<PopoverContent side="top" className="grid w-80 grid-cols-1 gap-3.5">
				{offered.map((skill) => (
					<div key={skill.id} className="grid grid-cols-1 gap-2">
						<Checkbox checked={skills.includes(skill.id)} onChange={() => toggle(skill.id)}>
							<span className="block font-medium">{skillTexts(skill).name}</span>
							<span className="wrap-anywhere block text-muted-foreground text-xs">{skillTexts(skill).description}</span>
						</Checkbox>
						{skills.includes(skill.id) && (
							<SkillOptions
								skill={skill}
								durationSec={durationSec}
								value={value}
								onChange={onChange}
								isOpen={openedId === skill.id}
								onToggle={() => setOpenedId(openedId === skill.id ? undefined : skill.id)}
							/>
						)}
					</div>
				))}
			</PopoverContent>
		</Popover>
	)
}

interface SkillOptionsProps extends Omit<SkillPickerProps, 'modality'> {
	skill: ListedSkill
	isOpen: boolean
	onToggle(): void
}

function SkillOptions({ skill, durationSec, value, onChange, isOpen, onToggle }: SkillOptionsProps) {
	const { t } = useLocale()
	const { optionTexts } = useSkillTexts()
	const fields = Object.entries(skill.optionsFields)
	// A skill without options gets no link, as there would be nothing to unfold.
	if (fields.length === 0) return null
	// For a numeric `durationSec` the node's own duration replaces the default of the field. It is
	// shown as a placeholder and isn't stored, so it goes on following the node until the user
	// types a number.
	return (
		<div className="grid gap-2.5 pl-6">
			<LinkButton aria-expanded={isOpen} onClick={onToggle} className="justify-self-start">
				{isOpen ? t('skillPicker.options.hide') : t('skillPicker.options.show', { count: fields.length })}
			</LinkButton>
			{isOpen &&
				fields.map(([name, field]) => (
					<SkillOptionInput
						key={name}
						look={optionTexts(skill.id, name, field)}
						field={name === 'durationSec' && field.kind === 'number' ? { ...field, default: durationSec } : field}
						value={value.skillOptions[skill.id]?.[name]}
						onChange={(option) => onChange(withSkillOption(value, skill.id, name, option))}
					/>
				))}
		</div>
	)
}

/** An option without a value, or with an empty text, is left to the skill. */
export function withSkillOption(value: NodeSkills, skillId: string, name: string, option: unknown): NodeSkills {
	// Takes the named option out of a copy of the skill's options; a skill that has none yet
	// starts from an empty object.
	const { [name]: _, ...others } = value.skillOptions[skillId] ?? {}
	// Just `undefined` and the empty text remove an option. 0, false and an empty array are
	// choices and are kept: { a: 1, b: 2 } with '' for `a` becomes { b: 2 }, with 0 it becomes {
	// b: 2, a: 0 }.
	const options = option === undefined || option === '' ? others : { ...others, [name]: option }
	return { ...value, skillOptions: { ...value.skillOptions, [skillId]: options } }
}
