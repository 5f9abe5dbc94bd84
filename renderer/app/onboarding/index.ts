export { OnboardingGate } from './OnboardingGate'
