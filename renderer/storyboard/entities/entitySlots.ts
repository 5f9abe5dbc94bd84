import type { TextKey } from '../../core/locale'
import type { EntityCategory, ProjectEntity } from './projectEntities'
import { SCAFFOLD_HEADINGS, SHEET_SCAFFOLDS } from './sheetScaffolds'

/** A place for pictures of one sort, such as a face. */
export interface EntitySlot {
	key: string
	/** The slot's name in prompts, which is English for the preset slots. */
	label: string
	/** The label in the user's language. Slots that plugins have added have only `label`. */
	textKey?: TextKey
}

const PRESETS = {
	sheet: 'Reference',
	face: 'Face',
	full_body: 'Full body',
	three_view: 'Three-view',
	expression: 'Expression',
	establishing: 'Establishing',
	detail: 'Detail',
	main: 'Main',
	front: 'Front',
	back: 'Back',
} as const
type PresetKey = keyof typeof PRESETS

const slots = (...keys: PresetKey[]): EntitySlot[] =>
	keys.map((key) => ({ key, label: PRESETS[key], textKey: `entitySlot.${key}` }))

export const SLOT_PRESETS: Record<EntityCategory, EntitySlot[]> = {
	character: slots('sheet', 'face', 'full_body', 'three_view', 'expression'),
	scene: slots('sheet', 'establishing', 'detail'),
	prop: slots('sheet', 'main'),
	costume: slots('sheet', 'front', 'back'),
	weapon: slots('sheet', 'main'),
}

const SLOT_MODIFIERS: Partial<Record<string, { text: string; size: string }>> = {
	face: {
		text: 'Face close-up, front upper body, clear facial features, neutral expression, solid color background',
		size: '1024x1024',
	},
	full_body: {
		text: 'Full body illustration, T-pose, complete figure and clothing, solid color background',
		size: '896x1152',
	},
	three_view: {
		text: 'Character three-view reference sheet: in one image three full-body views of the same character side by side, from left to right front, side and back, of equal height, with consistent proportions, a uniform standing pose and the same clothes; a reference image serves only to fix the face shape, the hairstyle, the clothing and the colour scheme, its composition, pose and cropping are not copied; clean solid-colour background, the whole figure uncropped in every view, no text, no separator lines',
		size: '1536x1024',
	},
	expression: {
		text: 'Character expression sheet: nine different expressions of the same character (joy, anger, sorrow, surprise, laugh, cry, shy, glare, calm) in a 3x3 grid of head close-ups, the same composition and lighting in all nine panels, a consistent appearance; a reference image serves only to fix the face shape, the hairstyle and the colour scheme, its single expression and its composition are not copied; clean solid-colour background, no text',
		size: '1024x1024',
	},
}
const DEFAULT_SLOT_SIZE = '1024x1024'

/** The preset slots of the entity's category, then all others that the entity has. */
export function entitySlots({ category, slots }: Pick<ProjectEntity, 'category' | 'slots'>): EntitySlot[] {
	const presets = SLOT_PRESETS[category] ?? []
	const others = Object.keys(slots).filter((key) => key.trim() && !presets.some((preset) => preset.key === key))
	return [...presets, ...others.map((key) => ({ key, label: key }))]
}

/**
 * Whether the slot is for reference sheets. The prompt that is proposed for them contains the entity's description. For
 * other slots the description is put before the prompt when pictures are ordered.
 */
export const isSheetSlot = (key: string): boolean => key === 'sheet'

const sheetOf = (category: EntityCategory) => SHEET_SCAFFOLDS[category] ?? SHEET_SCAFFOLDS.prop

type Subject = Pick<ProjectEntity, 'category' | 'description' | 'name'>

export function composeSheetPrompt({ category, description, name }: Subject): string {
	const described = description?.trim() ?? ''
	if (SCAFFOLD_HEADINGS.some((heading) => described.includes(heading))) return described
	const subject = described || name.trim()
	const stop = subject && !/[。；;.!?]$/.test(subject) ? '.' : ''
	return subject + stop + sheetOf(category).scaffold
}

export const resolveSlotModifier = ({ key, label }: EntitySlot, prompt = ''): string =>
	prompt.trim() || SLOT_MODIFIERS[key]?.text || label.trim()

/** The text that the prompt field holds at first. */
export const defaultSlotPrompt = (slot: EntitySlot, entity: Subject): string =>
	isSheetSlot(slot.key) ? composeSheetPrompt(entity) : resolveSlotModifier(slot)

/** The prompt and the size for the vendor. `written` is the text of the prompt field. */
export function buildAssetGenRequest(slot: EntitySlot, entity: Subject, written: string) {
	const { category, description, name } = entity
	if (isSheetSlot(slot.key))
		return { prompt: written.trim() || composeSheetPrompt(entity), size: sheetOf(category).size }
	const subject = description?.trim() || name.trim()
	return {
		prompt: [subject, resolveSlotModifier(slot, written)].filter(Boolean).join(', '),
		size: SLOT_MODIFIERS[slot.key]?.size ?? DEFAULT_SLOT_SIZE,
	}
}
