/*
 * Lays out the sound settings: the main switch for effects, the sections for single effects and
 * ambience, and the two volumes. The controls show what `useSound` returns and pass each change to
 * its `update` at once, so there is no button to save.
 */
import { AudioLines } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { useSound } from '../../core/sound'
import { Slider } from '../../ui'
import { SettingsGroup, SettingsPage, SwitchRow } from '../../ui/SettingsPage'
import { AmbienceChooser } from './AmbienceChooser'
import { EventSounds } from './EventSounds'

export function SoundPanel() {
	const { t } = useLocale()
	const { settings, update } = useSound()
	// The two sections below get no props, because they call `useSound` themselves.
	const { sfxEnabled, volume, ambientVolume } = settings
	return (
		<SettingsPage title={t('sound.title')}>
			<SettingsGroup>
				<SwitchRow
					label={
						<span className="flex items-center gap-2">
							<AudioLines aria-hidden />
							{t('sound.sfx.title')}
						</span>
					}
					note={t('sound.sfx.note')}
					isOn={sfxEnabled}
					onChange={(isOn) => update({ sfxEnabled: isOn })}
				/>
				<EventSounds />
				<AmbienceChooser />
			</SettingsGroup>
			<SettingsGroup>
				<VolumeRow label={t('sound.masterVolume')} value={volume} onChange={(next) => update({ volume: next })} />
				<VolumeRow
					label={t('sound.ambientVolume')}
					value={ambientVolume}
					onChange={(next) => update({ ambientVolume: next })}
				/>
			</SettingsGroup>
		</SettingsPage>
	)
}

/**
 * A volume with its name and its value above the slider. It holds no state: the slider moves on
 * only when the caller passes the new `value`.
 */
interface VolumeRowProps {
	label: string
	/**
	 * In percent, since it is shown without conversion: 40 reads "40%", while a fraction such as
	 * 0.4 would read "0.4%".
	 */
	value: number
	onChange(value: number): void
}

const VolumeRow = ({ label, value, onChange }: VolumeRowProps) => (
	<div className="grid gap-1.5 px-4 py-3">
		<div className="flex justify-between gap-4">
			<span className="font-medium">{label}</span>
			<span className="text-muted-foreground tabular-nums">{value}%</span>
		</div>
		<Slider label={label} value={value} onChange={onChange} />
	</div>
)
