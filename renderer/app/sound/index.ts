export { AMBIENT_SCENES, type AmbientScene } from './ambientVoices'
export { SOUND_EFFECTS, type SoundEffect } from './effects'
export { SoundManagerProvider, useSound, useSoundEffect } from './SoundManagerProvider'
export type { SoundEvent, SoundSettings } from './soundSettings'
