export { OnboardingGate } from './OnboardingGate'
export type { TourOptions } from './Tour'
