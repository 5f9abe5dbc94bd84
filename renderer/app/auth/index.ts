export { type AuthState, type PendingSignIn, SIGN_IN_WINDOW_MS, SIGNED_OUT_STATE } from './authState'
export { DeviceCodeCard } from './DeviceCodeCard'
export { useAuth } from './useAuth'
