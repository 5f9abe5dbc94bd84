/*
 * Lists the sound effects in a section that can be folded, each with a button that plays it and a
 * switch of its own. The main switch for effects, which is set elsewhere, disables both and also
 * folds or unfolds the section.
 */
import { Play } from 'lucide-react'
import { useEffect, useState } from 'react'
import { type TextKey, useLocale } from '../../core/locale'
import { type SoundEvent, useSound } from '../../core/sound'
import { Disclosure, IconButton, Switch } from '../../ui'

/**
 * The rows appear in this order; an event that isn't listed here gets no switch.
 */
const SOUND_EVENT_ROWS: [event: SoundEvent, label: TextKey][] = [
	['connect', 'sound.events.connect'],
	['delete', 'sound.events.delete'],
	['drop', 'sound.events.drop'],
	['generate', 'sound.events.generate'],
	['click', 'sound.events.click'],
]

/** A switch for each sound effect, and a button to hear it. */
export function EventSounds() {
	const { t } = useLocale()
	const { settings, toggleEvent, preview } = useSound()
	const { sfxEnabled, events } = settings
	// Open from the first render if effects are on, so that the section doesn't unfold visibly
	// afterwards.
	const [isOpen, setOpen] = useState(sfxEnabled)
	// Runs again only when the main switch changes. Until then the user can fold or unfold the
	// section freely, even while effects are off.
	useEffect(() => setOpen(sfxEnabled), [sfxEnabled])
	return (
		<Disclosure title={t('sound.events.title')} note={t('sound.events.note')} isOpen={isOpen} onToggle={setOpen}>
			<div className="grid gap-x-8 gap-y-1 min-[700px]:grid-cols-2">
				{SOUND_EVENT_ROWS.map(([event, label]) => (
					<div key={event} className="flex h-8 items-center gap-2">
						<span className="flex-1 truncate">{t(label)}</span>
						<IconButton
							label={t('sound.preview.tooltip')}
							aria-description={t(label)}
							disabled={!sfxEnabled}
							onClick={() => preview(event)}
						>
							<Play />
						</IconButton>
						<Switch
							label={t(label)}
							checked={events[event]}
							disabled={!sfxEnabled}
							onChange={() => toggleEvent(event)}
						/>
					</div>
				))}
			</div>
		</Disclosure>
	)
}
