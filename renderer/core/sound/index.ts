export type { AmbientScene } from './ambientVoices'
export type { SoundEffect } from './effects'
export { SoundManagerProvider, useSound, useSoundEffect } from './SoundManagerProvider'
export type { SoundEvent } from './soundSettings'
