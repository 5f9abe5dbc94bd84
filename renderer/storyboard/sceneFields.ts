import {
	Box,
	Layers,
	type LucideIcon,
	MessageSquareQuote,
	Mic,
	ScrollText,
	Sparkles,
	Tag,
	User,
	Volume2,
	WandSparkles,
	Zap,
} from 'lucide-react'
import { STORY_COLORS, type StoryColor } from '#shared'
import { storedLocaleText, type TextKey } from '../core/locale'

/** A field of a scene or a shot, such as its characters or its sounds. */
export interface SceneFieldDef {
	/** The member of the scene's or shot's record that holds the value. */
	key: string
	/** The field's name in the current language of the interface. */
	readonly label: string
	icon: LucideIcon
	/** A CSS colour. */
	color: string
	display: 'chips' | 'text' | 'quote' | 'dialog'
	aiHint: string
	/** The part of the app that the field's values belong to. */
	routeTo: 'characters' | 'scenes' | 'assets' | 'shotlist' | 'audio' | 'lab' | 'styles' | null
	/** Whether every scene has the field. */
	builtin: boolean
	hidden: boolean
}

type Look = Pick<SceneFieldDef, 'icon' | 'display' | 'routeTo' | 'builtin'>
type FieldIn<Key> = Key extends `sceneField.${infer Field}` ? Field : never

const field = (key: FieldIn<TextKey>, color: StoryColor, aiHint: string, look: Look): SceneFieldDef => ({
	key,
	get label() {
		return storedLocaleText(`sceneField.${key}`)
	},
	color: STORY_COLORS[color],
	aiHint,
	...look,
	hidden: false,
})

export const SCENE_FIELDS: SceneFieldDef[] = [
	field('chars', 'fg-0', 'Characters appearing in the scene (people / AI / spirits / objects)', {
		icon: User,
		display: 'chips',
		routeTo: 'characters',
		builtin: true,
	}),
	field('place', 'lime', 'Setting — interior / exterior, location, time of day, weather', {
		icon: Box,
		display: 'text',
		routeTo: 'scenes',
		builtin: true,
	}),
	field('props', 'gold', 'Reusable objects — weapons, tokens, special items', {
		icon: Tag,
		display: 'chips',
		routeTo: 'assets',
		builtin: false,
	}),
	field('costume', 'pink', 'Character look / prosthetic / magic attire', {
		icon: Layers,
		display: 'chips',
		routeTo: 'assets',
		builtin: false,
	}),
	field('desc', 'fg-1', 'Natural-language scene description (visual info outside the setting)', {
		icon: ScrollText,
		display: 'text',
		routeTo: null,
		builtin: true,
	}),
	field('action', 'cyan', 'Key action beats — verb phrases, drive shot count', {
		icon: Zap,
		display: 'chips',
		routeTo: 'shotlist',
		builtin: false,
	}),
	field('sfx', 'violet', 'Ambient / action sound effects — rain, sword unsheathe, doorbell', {
		icon: Volume2,
		display: 'chips',
		routeTo: 'audio',
		builtin: false,
	}),
	field('vfx', 'gold', 'Layered visual effects — holographic light, lightning, particles', {
		icon: WandSparkles,
		display: 'chips',
		routeTo: 'lab',
		builtin: false,
	}),
	field('mood', 'accent', "Scene's emotional tone", {
		icon: Sparkles,
		display: 'text',
		routeTo: 'styles',
		builtin: false,
	}),
	field('narration', 'violet', 'Voice-over / inner monologue', {
		icon: MessageSquareQuote,
		display: 'quote',
		routeTo: 'audio',
		builtin: true,
	}),
	field('dialog', 'cyan', "Character lines (extract as 'Character: content' format)", {
		icon: Mic,
		display: 'dialog',
		routeTo: 'audio',
		builtin: true,
	}),
]

export const extraSceneFields = (fields: SceneFieldDef[]): SceneFieldDef[] =>
	fields.filter(({ builtin, hidden }) => !builtin && !hidden)

/** The fields that only some scenes have. */
export const EXTRA_SCENE_FIELDS = extraSceneFields(SCENE_FIELDS)

export type SceneFieldKind = 'asset' | 'motion' | 'audio' | 'descriptive'

const KINDS: Partial<Record<string, SceneFieldKind>> = {
	chars: 'asset',
	props: 'asset',
	costume: 'asset',
	action: 'motion',
	vfx: 'motion',
	mood: 'motion',
	sfx: 'audio',
}
export const sceneFieldKind = (key: string): SceneFieldKind => KINDS[key] ?? 'descriptive'

/**
 * The kinds of fields that go into the prompt of a picture, of a film with a first frame, and of a film without one.
 */
export const IMAGE_CHIP_KINDS: SceneFieldKind[] = ['motion', 'descriptive']
export const VIDEO_MOTION_KINDS: SceneFieldKind[] = ['motion']
export const VIDEO_FULL_KINDS: SceneFieldKind[] = ['motion', 'descriptive', 'asset']
