/*
 * Lets the user choose the ambient sound from tiles in a section that can be folded. The chosen
 * tile is read from the sound settings, and a click writes the new scene back there, so no copy of
 * the choice is kept here.
 */
import { CloudRain, Library, type LucideIcon, Music, Orbit, VolumeX } from 'lucide-react'
import { useState } from 'react'
import { type TextKey, useLocale } from '../../core/locale'
import { type AmbientScene, useSound } from '../../core/sound'
import { Disclosure } from '../../ui'
import { ChoiceTile } from '../window/ChoiceTile'

/**
 * The tiles appear in this order. A scene must be listed here to be offered, and `none` is a
 * choice like the others.
 */
const AMBIENT_CHOICES: [scene: AmbientScene, label: TextKey, Icon: LucideIcon][] = [
	['none', 'sound.ambient.none', VolumeX],
	['rain', 'sound.ambient.rain', CloudRain],
	['rain_natural', 'sound.ambient.rainNatural', CloudRain],
	['library', 'sound.ambient.library', Library],
	['lofi', 'sound.ambient.lofi', Music],
	['space', 'sound.ambient.space', Orbit],
]

export function AmbienceChooser() {
	const { t } = useLocale()
	const { settings, update } = useSound()
	// Starts folded whatever scene is set, and is forgotten when the panel closes.
	const [isOpen, setOpen] = useState(false)
	return (
		<Disclosure title={t('sound.ambient.title')} note={t('sound.ambient.note')} isOpen={isOpen} onToggle={setOpen}>
			<div className="grid grid-cols-2 gap-2.5 min-[900px]:grid-cols-3">
				{AMBIENT_CHOICES.map(([scene, label, Icon]) => (
					<ChoiceTile key={scene} isChosen={settings.ambient === scene} onClick={() => update({ ambient: scene })}>
						<Icon aria-hidden />
						{t(label)}
					</ChoiceTile>
				))}
			</div>
		</Disclosure>
	)
}
